import { clockTokenDays } from '../../../common/rules/clockCodes.ts'
import type { Call } from '../../core/call.ts'
import { readSigned, writeSigned } from '../../core/signedText.ts'

/** Names the signed-in user to a clock station for a week. It opens nothing else, so a phone may show it. */
export function writeClockToken({ service, session }: Call): string {
  const { company, userNo, employeeId } = session
  const until = Math.floor(Date.now() / 1000) + clockTokenDays * 86_400
  const numbers = [userNo, until, ...(employeeId ? [employeeId] : [])]
  return `${company.id}:${writeSigned(service.secretKey, `clock token ${company.id}`, numbers)}`
}

/**
 * The user of the caller's company whom a clock token named at an instant, and the employee whose account it was then;
 * nobody for any other text.
 */
export function readClockToken(
  { service, session }: Call,
  token: string,
  at: number,
): { user?: number; holder?: number } {
  const signed = token.slice(token.lastIndexOf(':') + 1)
  const [user, until = 0, holder] = readSigned(service.secretKey, `clock token ${session.company.id}`, signed) ?? []
  return at <= until * 1000 ? { user, holder } : {}
}
