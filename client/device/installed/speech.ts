/*
 * Turns one spoken phrase into its possible transcripts through the browser's recognizer. One
 * recognizer is held at a time: a new call stops the one before it, and `stopListening` reaches
 * whichever was made last. A call's promise settles at the first result, error or end, and later
 * events change nothing.
 */
import { Refusal } from '../Refusal.ts'

/** The little that is used of a browser's recognition. */
interface Recognition {
  lang: string
  maxAlternatives: number
  onresult(event: { results: ArrayLike<ArrayLike<{ transcript: string }>> }): void
  onerror(event: { error: string }): void
  onend(): void
  start(): void
  stop(): void
}

function findRecognition() {
  const { SpeechRecognition, webkitSpeechRecognition } = globalThis as unknown as Record<
    string,
    (new () => Recognition) | undefined
  >
  return SpeechRecognition ?? webkitSpeechRecognition
}

let listening: Recognition | undefined

/** The browser's speech recognition. */
export const speech = {
  canRecognizeSpeech: (): Promise<boolean> => Promise.resolve(findRecognition() !== undefined),

  recognizeSpeech: (language: string): Promise<string[]> =>
    new Promise((resolve, reject) => {
      const Recognition = findRecognition()
      // Thrown inside the promise's executor, this reaches the caller as a rejection.
      if (!Recognition) throw new Error('Device not supported')
      listening?.stop()
      listening = Object.assign(new Recognition(), { lang: language, maxAlternatives: 5 })
      listening.onresult = ({ results }) => resolve(Array.from(results[0] ?? [], ({ transcript }) => transcript))
      listening.onerror = ({ error }) => {
        if (error === 'no-speech' || error === 'aborted') return resolve([])
        // The ending covers both `not-allowed` and `service-not-allowed`.
        return reject(error.endsWith('not-allowed') ? new Refusal('microphone') : new Error(error))
      }
      // An end without a result or error answers an empty list, so that the caller isn't left
      // waiting.
      listening.onend = () => resolve([])
      listening.start()
    }),

  stopListening: (): Promise<void> => Promise.resolve(listening?.stop()),
}
