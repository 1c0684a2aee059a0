import { textOf } from '../deviceTexts.ts'
import { explainRefusal } from '../Refusal.ts'

/** Milliseconds that a printer has for an answer; a browser would wait without end for one that is out of reach. */
const patience = 10_000

/** The answer of a printer, or a failure when it comes too late. */
export function inTime<T>(answer: Promise<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error(textOf('The printer does not answer.'))), patience)
    answer.finally(() => clearTimeout(timer)).then(resolve, reject)
  })
}

/** What the user took in the browser's chooser; nothing when he closed it. */
export const chosenFrom = <T>(chooser: Promise<T>): Promise<T | undefined> =>
  chooser.catch(explainRefusal('printer')).catch((failure: Error) => {
    if (failure.name === 'NotFoundError') return undefined
    throw failure
  })
