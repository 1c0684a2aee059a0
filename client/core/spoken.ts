import { observable } from 'mobx'
import { events } from './events.ts'

/** What was last said to who hears the page; the number tells it from the same said before. */
export const spoken = observable({ number: 0, text: '' })

/** Lets screen readers say what others see. What it answers takes the text from the page, unless another one has come. */
export function say(text: string): () => void {
  const number = ++spoken.number
  spoken.text = text
  return () => {
    if (spoken.number === number) spoken.text = ''
  }
}

// Whoever reads the next page line by line would find there what was said of the last one.
events.on('routeChanged', () => void (spoken.text = ''))
