import { useWindowEvent } from '@mantine/hooks'
import { useRef } from 'react'
import { asOnEnglishKeyboard } from '../../common/rules/asOnEnglishKeyboard.ts'
import { enterField } from './enterField.ts'
import { isScanning, scannedBy } from './scans.ts'

/**
 * Hears of each code that is scanned while it is meant for nothing on the page: it is neither money nor a password. The
 * box with the cursor gets back what it held, and nothing is pressed. What `isCode` denies is typed as it comes.
 */
export function useStrayScans(
  isStray: () => boolean,
  tell: (code: string) => void,
  isCode: (text: string) => boolean = () => true,
): void {
  /** The box that a scan may be about to fill, as it was. */
  const before = useRef<{ box: HTMLInputElement; text: string }>(undefined)
  useWindowEvent(
    'keydown',
    (event) => {
      if (!isStray()) return
      const box = document.activeElement
      if (!isScanning(event)) before.current = box instanceof HTMLInputElement ? { box, text: box.value } : undefined
      const scanned = scannedBy(event)
      const code = scanned && (asOnEnglishKeyboard(scanned) ?? scanned)
      if (!code || !isCode(code)) return
      event.preventDefault()
      event.stopPropagation()
      if (before.current) refill(before.current.box, before.current.text)
      tell(code)
    },
    { capture: true },
  )
}

function refill(box: HTMLInputElement, text: string) {
  enterField(box)
  document.execCommand(text ? 'insertText' : 'delete', false, text)
  enterField(box)
}
