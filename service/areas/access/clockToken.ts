import { clockTokenDays } from '../../../common/rules/clockCodes.ts'
import type { Call } from '../../core/call.ts'
import { readSigned, writeSigned } from '../../core/signedText.ts'

/** Names the signed-in user to a clock station for a week. It opens nothing else, so a phone may show it. */
export function writeClockToken({ service, session }: Call): string {
  const { company, userNo } = session
  const until = Math.floor(Date.now() / 1000) + clockTokenDays * 86_400
  return `${company.id}:${writeSigned(service.secretKey, `clock token ${company.id}`, [userNo, until])}`
}

/** The user of the caller's company whom a clock token named at an instant; undefined for any other text. */
export function readClockToken({ service, session }: Call, token: string, at: number): number | undefined {
  const signed = token.slice(token.lastIndexOf(':') + 1)
  const [userNo, until = 0] = readSigned(service.secretKey, `clock token ${session.company.id}`, signed) ?? []
  return at <= until * 1000 ? userNo : undefined
}
