import { useWindowEvent } from '@mantine/hooks'
import { useRef } from 'react'
import { asOnEnglishKeyboard } from '../../../common/rules/asOnEnglishKeyboard.ts'
import { enterField } from '../../components/enterField.ts'
import { isScanning, scannedBy } from '../../components/scans.ts'

/**
 * Hears of each code that is scanned while it is meant for nothing on the page: it is neither money nor a password. The
 * box with the cursor gets back what it held, and nothing is pressed.
 */
export function useStrayScans(isStray: () => boolean, tell: (code: string) => void): void {
  /** The box that a scan may be about to fill, as it was. */
  const before = useRef<{ box: HTMLInputElement; text: string }>(undefined)
  useWindowEvent(
    'keydown',
    (event) => {
      if (!isStray()) return
      const box = document.activeElement
      if (!isScanning(event)) before.current = box instanceof HTMLInputElement ? { box, text: box.value } : undefined
      const code = scannedBy(event)
      if (!code) return
      event.preventDefault()
      event.stopPropagation()
      if (before.current) refill(before.current.box, before.current.text)
      tell(asOnEnglishKeyboard(code) ?? code)
    },
    { capture: true },
  )
}

function refill(box: HTMLInputElement, text: string) {
  enterField(box)
  document.execCommand(text ? 'insertText' : 'delete', false, text)
  enterField(box)
}
