import type { Noticed } from '../../common/actions/replies.ts'
import { notyHelper } from './notices.ts'
import { t } from './translations.ts'

/** Says what the service tells with the answers of a save, until it has been read. */
export function tellNotice(...answers: readonly Noticed[]): void {
  const told = answers.flatMap(({ notice = [] }) => notice)
  if (!told.length) return
  const text = told.map(({ text, values }) => t(text, values)).join('\n')
  notyHelper.notify(text, 'info', { timeout: false, buttons: [{ text: t('Ok'), press: () => undefined }] })
}
