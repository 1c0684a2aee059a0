import { typesText } from './typesText.ts'

/** Milliseconds from one key of a scanner to the next, at most. No hand keeps that up over three keys. */
const scannerPause = 50

/** The same for a key that comes late by radio, once so many others have come in a row. */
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
  /** How much of it stood there when a key came late. */
  #untilLate = 0
  /** The key read last goes on with what a scanner seems to type, be it late. */
  goesOn = false

  /** Takes each key in its turn; answers the code that a scanner has just ended with Enter, or with more than one. */
  read(key: Key): string | undefined {
    const pause = key.timeStamp - this.#last
    const mayWait = this.#text.length - this.#untilLate >= surelyScanned && !this.#isEnded
    const isFast = !key.repeat && pause <= (mayWait ? latePause : scannerPause)
    this.#last = key.timeStamp
    if (key.key === 'Enter') {
      if (!isFast || this.#text.length < 2) this.#text = ''
      this.#isEnded = true
      return this.#text || undefined
    }
    const isNext = isFast && !this.#isEnded
    const isApart = !key.repeat && !this.#isEnded && this.#text.length > 1 && pause <= latePause
    this.goesOn = isNext || isApart
    this.#isEnded = false
    if (!isNext) this.#untilLate = 0
    else if (pause > scannerPause) this.#untilLate = this.#text.length
    // Keys such as Shift come between those of a code, and some of its signs may need more than that one.
    if (isNext) this.#text += key.key.length === 1 ? key.key : ''
    else this.#text = typesText(key) ? key.key : ''
    return undefined
  }
}
