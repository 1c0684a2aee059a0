import type { RefObject } from 'react'
import { useStrayKeys } from '../../components/useStrayKeys.ts'
import { notices } from '../../core/notices.ts'
import { refuseScan } from '../../screens/pos/missedScans.ts'
import { useStrayScans } from '../../components/useStrayScans.ts'

/** Leads what is typed upon a slide of the till to its main box. A code that is scanned meanwhile is no figure. */
export function useSlideKeys(form: RefObject<HTMLFormElement | null>): void {
  const find = (boxes: string) => form.current?.querySelector<HTMLInputElement>(boxes)
  useStrayKeys(
    () => find('input[data-autofocus], [data-autofocus] input') ?? find('input'),
    // While a bill is being saved, what is scanned for the next one has been led into the search.
    () => !(document.activeElement instanceof HTMLInputElement),
  )
  useStrayScans(() => !notices.current?.buttons && Boolean(form.current?.contains(document.activeElement)), refuseScan)
}
