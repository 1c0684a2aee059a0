import { toldAsEnded } from './endedSignIn.ts'
import { type NoticeButton, type NoticeOptions, type NoticeType, notyHelper } from './notices.ts'
import { t } from './translations.ts'

interface Choice<T> extends Omit<NoticeButton, 'press'> {
  answer: T
  /** Runs after the waiting calls have had their answer. */
  after?: () => void
}

/**
 * Asks the user, and stays until he has chosen; rejects once he has signed out. The text and those of the buttons are
 * translation keys.
 */
export function ask<T>(
  text: string,
  type: NoticeType,
  choices: Choice<T>[],
  values?: Record<string, unknown>,
  look: Pick<NoticeOptions, 'layout' | 'large'> = { layout: 'topCenter' },
): Promise<T> {
  return new Promise((resolve, reject) => {
    const buttons = choices.map(({ answer, after, ...button }) => ({
      ...button,
      text: t(button.text),
      press: () => {
        resolve(answer)
        if (after) setTimeout(after)
      },
    }))
    const abandoned = () => reject(toldAsEnded())
    const options: NoticeOptions = { ...look, timeout: false, insists: true, buttons, abandoned }
    notyHelper.notify(t(text, values), type, options)
  })
}

/** Asks a question that nobody answers with yes by a key pressed unseen. */
export const askYesOrNo = (
  text: string,
  type: NoticeType,
  values?: Record<string, unknown>,
  look?: Pick<NoticeOptions, 'layout' | 'large'>,
): Promise<boolean> =>
  ask(
    text,
    type,
    [
      { text: 'Yes', answer: true },
      { text: 'No', answer: false, isHarmless: true },
    ],
    values,
    look,
  )
