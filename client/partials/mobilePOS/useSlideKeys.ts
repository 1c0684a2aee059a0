import { useWindowEvent } from '@mantine/hooks'
import { type RefObject, useRef } from 'react'
import { enterField } from '../../components/enterField.ts'
import { isScanning, scannedBy } from '../../components/scans.ts'
import { typesText } from '../../components/typesText.ts'
import { notices } from '../../core/notices.ts'
import { t } from '../../core/translations.ts'
import { warn } from '../../screens/pos/tillNotices.ts'

interface Filled {
  box: HTMLInputElement
  text: string
}

/**
 * Leads what is typed upon a slide of the till to its main box. A code that is scanned meanwhile is neither money nor a
 * quantity: the box gets back what it held, and nothing is pressed.
 */
export function useSlideKeys(form: RefObject<HTMLFormElement | null>): void {
  /** The box that a scan may be about to fill, as it was. */
  const before = useRef<Filled>(undefined)
  const lead = (event: KeyboardEvent) => {
    const find = (boxes: string) => form.current?.querySelector<HTMLInputElement>(boxes)
    // While a bill is being saved, what is scanned for the next one has been led into the search.
    if (event.key !== ' ' && !(document.activeElement instanceof HTMLInputElement))
      (find('input[data-autofocus], [data-autofocus] input') ?? find('input'))?.focus()
    const box = document.activeElement
    const isHere = box instanceof HTMLInputElement && form.current?.contains(box)
    if (!isScanning(event)) before.current = isHere ? { box, text: box.value } : undefined
  }
  useWindowEvent(
    'keydown',
    (event) => {
      if (notices.current?.buttons) return
      if (typesText(event)) lead(event)
      const code = scannedBy(event)
      if (!code || !before.current) return
      event.preventDefault()
      event.stopPropagation()
      refill(before.current)
      warn(t('{{code}} was not added to the bill. Please scan it again after this.', { code }))
    },
    { capture: true },
  )
}

function refill({ box, text }: Filled) {
  enterField(box)
  document.execCommand(text ? 'insertText' : 'delete', false, text)
  enterField(box)
}
