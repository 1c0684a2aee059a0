import { useWindowEvent } from '@mantine/hooks'
import type { RefObject } from 'react'
import { typesText } from '../../components/typesText.ts'
import { notices } from '../../core/notices.ts'
import { refuseScan } from '../../screens/pos/missedScans.ts'
import { useStrayScans } from './useStrayScans.ts'

/** Leads what is typed upon a slide of the till to its main box. A code that is scanned meanwhile is no figure. */
export function useSlideKeys(form: RefObject<HTMLFormElement | null>): void {
  useWindowEvent(
    'keydown',
    (event) => {
      // While a bill is being saved, what is scanned for the next one has been led into the search.
      const isLed = document.activeElement instanceof HTMLInputElement
      if (!typesText(event) || event.key === ' ' || isLed || notices.current?.buttons) return
      const find = (boxes: string) => form.current?.querySelector<HTMLInputElement>(boxes)
      ;(find('input[data-autofocus], [data-autofocus] input') ?? find('input'))?.focus()
    },
    { capture: true },
  )
  useStrayScans(() => !notices.current?.buttons && Boolean(form.current?.contains(document.activeElement)), refuseScan)
}
