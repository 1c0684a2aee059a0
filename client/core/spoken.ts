import { observable } from 'mobx'

/** What was last said to who hears the page; the number tells it from the same said before. */
export const spoken = observable({ number: 0, text: '' })

/** Lets screen readers say what others see. */
export function say(text: string): void {
  spoken.number++
  spoken.text = text
}
