import { t } from '../../core/translations.ts'
import { afterNotice, warn } from './tillNotices.ts'

/** Says at once that a code went nowhere: its cashier is busy with something else, but sees the page. */
export const refuseScan = (code: string): void =>
  warn(t('{{code}} was not added to the bill. Please scan it again after this.', { code }))

let missed: readonly string[] = []

/**
 * Notes a code that could not go on the bill, while its cashier reads a question or the page is hidden. Afterwards one
 * notice tells all of them: the goods may lie in the bag already.
 */
export function noteMissed(code: string): void {
  const isFirst = !missed.length
  missed = [...missed, code]
  // A cashier who has left the till meanwhile has its texts no more.
  const text = t('Not on the bill: {{codes}}. Please scan again.', { codes: missed.join(', ') })
  told = () => {
    missed = []
    warn(text, 10_000)
  }
  if (isFirst) void afterNotice(() => told())
}
let told: () => void
