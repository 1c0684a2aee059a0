/**
 * True for a key that belongs to the writing of a word, as of a Chinese one: Enter and the space bar choose it, Escape
 * drops it. Only its code says so: Safari tells of the key after the word, and on Android every word is being written
 * until a space, but Enter ends it and is meant.
 */
export const isWriting = ({ keyCode }: KeyboardEvent): boolean => keyCode === 229

/** Call once: from then on no control hears of such keys. */
export function leaveWritingAlone(): void {
  addEventListener('keydown', (event) => isWriting(event) && event.stopPropagation(), { capture: true })
}
