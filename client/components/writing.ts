/**
 * True for a key that belongs to the writing of a word, as of a Chinese one: Enter and the space bar choose it, Escape
 * drops it. Safari tells of the key that ends a word only after the word, so just its code says so.
 */
export const isWriting = ({ isComposing, keyCode }: KeyboardEvent): boolean => isComposing || keyCode === 229

/** Call once: from then on no control hears of such keys. */
export function leaveWritingAlone(): void {
  addEventListener('keydown', (event) => isWriting(event) && event.stopPropagation(), { capture: true })
}
