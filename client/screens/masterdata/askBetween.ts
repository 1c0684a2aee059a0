import { ask } from '../../core/ask.ts'
import { HttpFailure } from '../../core/http.ts'
import type { Answers } from '../../core/resource.ts'

/** Sends a save, and again with the user's answers as long as the service has a question. */
export async function askBetween<T>(send: (answers: Answers) => Promise<T>): Promise<T> {
  const answers = new Map<string, boolean>()
  for (;;)
    try {
      return await send(answers)
    } catch (failure) {
      const { question, error_description: text = '', values } = (failure instanceof HttpFailure && failure.data) || {}
      if (!question) throw failure
      const choices = [
        { text: 'Yes', answer: true },
        { text: 'No', answer: false, isHarmless: true },
      ]
      answers.set(question, await ask(text, 'alert', choices, values))
    }
}
