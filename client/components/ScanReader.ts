import { typesText } from './typesText.ts'

/** Milliseconds from one key of a scanner to the next, at most. No hand keeps that up over three keys. */
const scannerPause = 50

/** The same for the one key of a code that may come late by radio. */
const latePause = 200

/** So many keys at a scanner's speed come from no hand, nor from a "000" key. */
const surelyScanned = 4

type Key = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'metaKey' | 'altKey' | 'repeat' | 'timeStamp'>

/** Tells a scanner from a hand by its speed alone: a code may be as short as a price. */
export class ScanReader {
  /** What has been typed as fast as a scanner types. */
  #text = ''
  #last = Number.NEGATIVE_INFINITY
  #isEnded = false
  #hasWaited = false
  /** The key read last goes on with what a scanner seems to type, be it late. */
  goesOn = false

  /** Takes each key in its turn; answers the code that a scanner has just ended with Enter, or with more than one. */
  read(key: Key): string | undefined {
    const pause = key.timeStamp - this.#last
    const mayWait = this.#text.length >= surelyScanned && !this.#isEnded && !this.#hasWaited
    const isFast = !key.repeat && pause <= (mayWait ? latePause : scannerPause)
    this.#last = key.timeStamp
    this.#hasWaited = isFast && (this.#hasWaited || pause > scannerPause)
    if (key.key === 'Enter') {
      if (!isFast || this.#text.length < 2) this.#text = ''
      this.#isEnded = true
      return this.#text || undefined
    }
    const isNext = isFast && !this.#isEnded
    const isApart = !key.repeat && !this.#isEnded && this.#text.length > 1 && pause <= latePause
    this.goesOn = isNext || isApart
    this.#isEnded = false
    // Keys such as Shift come between those of a code, and some of its signs may need more than that one.
    if (isNext) this.#text += key.key.length === 1 ? key.key : ''
    else this.#text = typesText(key) ? key.key : ''
    return undefined
  }
}
