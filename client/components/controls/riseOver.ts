import { afterPress } from './afterPress.ts'
import { frameOf } from './ControlFrame.tsx'

/** Between the field and the sheet, in pixels. */
const gap = 8

let newest: HTMLElement | undefined

/**
 * Keeps a field in sight above a sheet that has risen over the lower part of the page, which gets as much more room at its
 * end. The answer takes the room back.
 */
export function riseOver(field: HTMLElement, sheet: HTMLElement): () => void {
  const { style } = document.documentElement
  const frame = frameOf(field)!
  let isMoved = false
  newest = sheet
  const observer = new ResizeObserver(() => {
    style.setProperty('--kv-covered', `${sheet.offsetHeight + gap}px`)
    isMoved ||= frame.getBoundingClientRect().bottom > sheet.getBoundingClientRect().top
    if (isMoved) frame.scrollIntoView({ block: 'end' })
  })
  observer.observe(sheet)
  return () => {
    observer.disconnect()
    afterPress(() => {
      if (newest === sheet) style.removeProperty('--kv-covered')
    })
  }
}
