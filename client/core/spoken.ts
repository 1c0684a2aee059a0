import { observable } from 'mobx'

/** What screen readers are told now. One place on the page holds it, since they hear only what changes there. */
export const spoken = observable({ text: '', count: 0 })

/** Tells screen readers what others see. */
export function say(text: string): void {
  spoken.text = text
  spoken.count++
}
