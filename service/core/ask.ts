import { AppError } from './appError.ts'
import type { Call, Row } from './call.ts'

/**
 * Puts a question to whoever saves: nothing is stored yet, and his screen sends the save again with the answer. Who can't
 * be asked, such as a program, has said no. `text` is a translation key.
 */
export function ask({ answers }: Call, question: string, text: string, values: Row): boolean {
  if (answers && !answers.has(question)) throw new AppError(409, 'question', text, undefined, { question, values })
  return answers?.get(question) ?? false
}

/** Asks whether a save is meant as it was sent: it only goes on with a yes. Programs mean what they send. */
export function demandYes({ answers }: Call, question: string, text: string, values: Row): void {
  if (answers && !answers.get(question))
    throw new AppError(409, 'question', text, undefined, { question, values, needsYes: true })
}
