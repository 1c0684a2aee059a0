import { notyHelper } from './notices.ts'

/** Milliseconds that a full trolley takes: whoever scans it minds the goods, and looks up once it is empty. */
const trolley = 60_000

let told: readonly string[] = []

/**
 * Says which scanned codes no product has, whose goods would leave without being charged. Until the notice has closed,
 * the next ones join it.
 */
export function tellUnknown(code: string, say: (codes: string) => string): void {
  const codes = [...told, code]
  const done = () => (told = [])
  notyHelper.notify(say(codes.join(', ')), 'warning', { modal: false, timeout: trolley, done })
  told = codes
}
