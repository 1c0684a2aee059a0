import type { Noticed } from '../../common/actions/replies.ts'
import { notyHelper } from './notices.ts'
import { t } from './translations.ts'

/** Says what the service tells with the answers of a save, until it has been read. */
export function tellNotice(...answers: readonly Noticed[]): void {
  const lines = readNotice(...answers)
  if (!lines.length) return
  notyHelper.notify(lines.join('\n'), 'info', {
    timeout: false,
    buttons: [{ text: t('Ok'), press: () => undefined }],
  })
}

/** The same as lines for a notice of one's own. What several answers count alike is added up, with the names of all. */
export function readNotice(...answers: readonly Noticed[]): string[] {
  const told = new Map<string, Record<string, unknown> | undefined>()
  for (const { text, values } of answers.flatMap(({ notice = [] }) => notice)) {
    const { count = 0, names } = told.get(text) ?? {}
    const all = {
      count: Number(count) + Number(values?.count),
      ...(names ? { names: `${names as string}, ${values?.names as string}` } : {}),
    }
    told.set(text, values && 'count' in values ? { ...values, ...all } : values)
  }
  return [...told].map(([text, values]) => t(text, values))
}
