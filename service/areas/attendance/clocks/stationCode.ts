import encodeQR from 'qr'
import { encodeSegment, lastInstant, renewalSeconds, writeClockCode } from '../../../../common/rules/clockCodes.ts'
import type { Call } from '../../../core/call.ts'
import { readSigned, writeSigned } from '../../../core/signedText.ts'
import { sql } from '../../../database/sql.ts'
import { encodePng } from '../../files/encodePng.ts'

const purposeOf = ({ session }: Call) => `station code ${session.company.id}`

/** A PNG of a code that bears the present time and runs out after twice the time between renewals. */
export async function drawStationCode(call: Call, location: number): Promise<Buffer> {
  const { db, service, session } = call
  const setting = await db.row(sql`select qelt_action_value from qel_setting where qelt_no = 29`)
  const [at, life] = [Math.floor(Date.now() / 1000), 2 * renewalSeconds(setting?.qelt_action_value)]
  const time = writeSigned(service.secretKey, purposeOf(call), [at, life])
  const segments = [encodeSegment(time), encodeSegment(session.company.name), session.userNo, (at + life) * 1000]
  const dots = encodeQR(writeClockCode([location, ...segments]), 'raw', { scale: 6, border: 2 })
  const pixels = new Uint8Array(dots.length ** 2)
  dots.forEach((line, y) => line.forEach((isDark, x) => (pixels[y * dots.length + x] = isDark ? 1 : 2)))
  return encodePng(dots.length, pixels, ['000000', 'ffffff'])
}

/** The instant that a station code's signed time stands for, or the text that tells why it doesn't count. */
export function readStationTime(call: Call, time: unknown, isFallback: boolean): number | string {
  const [at, life] = readSigned(call.service.secretKey, purposeOf(call), String(time)) ?? []
  if (at === undefined || life === undefined) return 'QR Code not correct. Please try again'
  return call.receivedAt > lastInstant(at, life, isFallback) ? 'QR Code Expired. Please Rescan!' : at * 1000
}
