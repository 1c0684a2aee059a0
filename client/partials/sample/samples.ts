import { choiceSamples } from './choiceSamples.ts'
import { chartSamples } from './chartSamples.tsx'
import { dateSamples } from './dateSamples.ts'
import { entrySamples } from './entrySamples.tsx'
import { fontSamples } from './fontSamples.tsx'
import { formSamples } from './formSamples.tsx'
import { gridSamples } from './gridSamples.tsx'
import { iconSamples } from './iconSamples.tsx'
import { layoutSamples, overview } from './layoutSamples.tsx'
import { menuSamples } from './menuSamples.tsx'
import { pictureSamples } from './pictureSamples.tsx'
import type { Sample, SampleGroup } from './sample.ts'
import { textSamples } from './textSamples.ts'

/** Every page of the gallery by its path after "/Sample/". */
export const samples: Readonly<Record<string, SampleGroup>> = {
  Layout: layoutSamples,
  Form: formSamples,
  Report: chartSamples,
  Component: {
    ...gridSamples,
    ...entrySamples,
    ...menuSamples,
    ...textSamples,
    ...dateSamples,
    ...choiceSamples,
    ...pictureSamples,
  },
  Font: fontSamples,
  Glyphicon: iconSamples,
}

/** The sample of a location path; the first page of the gallery for all others. */
export function sampleOf(path: string): Sample {
  const [, , group = '', name = ''] = path.split('/')
  return samples[group]?.[name] ?? overview
}
