import type { ComponentType } from 'react'
import type { FieldProps } from '../../components/fieldProps.ts'

/** One control with settings to try. */
export interface FieldSample {
  title: string
  Control: ComponentType<any>
  /** What the control is given beside its record. */
  settings?: Partial<FieldProps<any>> & Readonly<Record<string, unknown>>
  /** Value that it begins with. */
  start?: unknown
}

/** What a page of the gallery shows. */
export interface Sample {
  title: string
  /** Stands over the page; the title when absent. */
  heading?: string
  /** Name of the component, in small type beside the title. */
  component?: string
  /** Controls, one a row. */
  fields?: readonly FieldSample[]
  /** What stands beneath them; it gets the page's screen. */
  Content?: ComponentType<{ screen: any }>
  /** The component is a page by itself and brings its own heading. */
  isPage?: boolean
}

/** Samples by the last segment of their path. */
export type SampleGroup = Readonly<Record<string, Sample>>
