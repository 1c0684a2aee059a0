import { when } from 'mobx'
import { ask as askUser, askYesOrNo } from '../../core/ask.ts'
import { endedSignIn } from '../../core/endedSignIn.ts'
import { notices, notyHelper } from '../../core/notices.ts'
import { t } from '../../core/translations.ts'
import { findUnclear } from '../../forms/readFigure.ts'
import { describeFault, markRefused } from '../../forms/validation.ts'

/** Says that something is stored. It stands in nobody's way: the next customer may be waiting. */
export const tellSaved = (text = 'Record saved.', large?: string): void =>
  notyHelper.notify(t(text), 'success', { layout: 'topCenter', modal: false, large })

/** Says what must be mended first. */
export const warn = (text: string, timeout = 3000): void =>
  notyHelper.notify(t(text), 'warning', { timeout, modal: false })

/** Says what must be mended in a field, which takes the cursor. */
export function warnAt(record: object, field: string, text: string, timeout?: number): void {
  const typed = (record as Record<string, unknown>)[field]
  const unclear = typeof typed === 'string' && findUnclear(typed)
  if (unclear) notyHelper.notify(describeFault(unclear), 'warning', { modal: false })
  else warn(text, timeout)
  markRefused(record as Record<string, unknown>, { error_description: text, fields: [field] })
}

/**
 * Lets the notice on screen have its time first, and any that takes its place: they tell of the next bill. On a page that
 * waits for its user's sign-in nobody would read any.
 */
export async function afterNotice(tell: () => void): Promise<void> {
  const isFree = () => !notices.current && !endedSignIn.isShown
  while (!isFree()) await when(isFree)
  tell()
}

/** Asks a question; the first answer does the work. The next scan may come before it has been read. */
export function ask(question: string, press: () => void, refusal = 'No'): void {
  const buttons = [
    { text: t('Yes'), press },
    { text: t(refusal), isHarmless: true, press: () => undefined },
  ]
  notyHelper.notify(t(question), 'alert', { timeout: false, buttons })
}

/** Asks a question, perhaps about an amount, and waits until it is answered. */
export const askWhether = (question: string, large?: string): Promise<boolean> =>
  askYesOrNo(question, 'warning', undefined, { layout: 'center', large })

/**
 * Asks whether something that is no longer sold comes back. Whoever presses the first button unread must not pay for what
 * his customer is buying.
 */
export const askForReturn = (name: string): Promise<boolean> =>
  askUser(
    '{{name}} is no longer sold.',
    'warning',
    [
      { text: 'Ok', answer: false, isHarmless: true },
      { text: 'Take it back', answer: true },
    ],
    { name },
    { layout: 'center' },
  )
