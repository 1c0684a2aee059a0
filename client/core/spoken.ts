import { observable } from 'mobx'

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
