import { askYesOrNo } from './ask.ts'
import { HttpFailure } from './http.ts'

/**
 * Sends a save, and again with the user's answers as long as the service has a question. Where only a yes goes on, his no
 * ends it as a refusal that he has read already. `send` gets the answers as they travel, an empty text at first.
 */
export async function askBetween<T>(send: (answers: string) => Promise<T>): Promise<T> {
  const answers: string[] = []
  for (;;)
    try {
      return await send(answers.join())
    } catch (failure) {
      if (!(failure instanceof HttpFailure) || !failure.data?.question) throw failure
      const { question, error_description: text = '', values, needsYes } = failure.data
      const isYes = await askYesOrNo(text, 'alert', values)
      failure.isTold = true
      if (needsYes && !isYes) throw failure
      answers.push(`${question}=${isYes ? 'yes' : 'no'}`)
    }
}

/** The same for a save whose answers travel in its body. */
export const askOver = <Body extends object, T>(body: Body, send: (body: Body) => Promise<T>): Promise<T> =>
  askBetween((answers) => send({ ...body, answers }))
