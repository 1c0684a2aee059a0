import { notices, notyHelper } from './notices.ts'

/** Milliseconds that a full trolley takes: whoever scans it minds the goods, and looks up once it is empty. */
const trolley = 60_000

type Say = (codes: string) => string

let told: readonly string[] = []
let lastSay: Say = String

/**
 * Says which scanned codes no product has, whose goods would leave without being charged. Until the notice has closed,
 * the next ones join it.
 */
export const tellUnknown = (code: string, say: Say): void => tell([...told, code], say)

/** Says something else for a moment, after which the codes are told again. */
export function tellBetween(text: string): void {
  const [codes, say] = [[...told], lastSay]
  const goOn = () => {
    // More of them have come meanwhile.
    if (told !== codes) return
    told = []
    if (codes.length && !notices.current) tell(codes, say)
  }
  notyHelper.notify(text, 'warning', { modal: false, done: () => queueMicrotask(goOn) })
  told = codes
}

function tell(codes: readonly string[], say: Say): void {
  const done = () => (told = [])
  notyHelper.notify(say(codes.join(', ')), 'warning', { modal: false, timeout: trolley, done })
  ;[told, lastSay] = [codes, say]
}
