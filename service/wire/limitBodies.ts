import type { IncomingHttpHeaders } from 'node:http'
import type { FastifyReply } from 'fastify'
import { takesTooMuch } from '../core/appError.ts'
import type { Session } from '../core/call.ts'
import { mostMegabytes } from './mostMegabytes.ts'

/** Enough for an import of 20,000 employees. */
const mostValues = 250_000

/** Whether a body holds more values than may be read at once. A long text costs little, a million values seconds. */
export function holdsTooMuch(body: Buffer): boolean {
  let values = 0
  for (const mark of ',[{&')
    for (let at = body.indexOf(mark); at >= 0; at = body.indexOf(mark, at + 1)) if (++values > mostValues) return true
  return false
}

const longest = mostMegabytes.body * 2 ** 20

/**
 * Bytes that a body is counted for. What comes in pieces or packed may be long, whatever its header says, but mostly is
 * not.
 */
export const sizeOf = (headers: IncomingHttpHeaders): number =>
  headers['transfer-encoding'] || headers['content-encoding']
    ? longest / 3
    : Math.min(Number(headers['content-length'] ?? 0), longest)

/** Bytes of long bodies that each user has under way. */
const underWay = new Map<string, number>()

/**
 * Refuses a long body whose sender has five others of the largest under way: all stay in memory until their answers have
 * left.
 */
export function countBody({ company, userNo }: Session, size: number, reply: FastifyReply): void {
  // Whoever has broken off while his session was looked up doesn't close again: his body would count for ever.
  if (reply.raw.destroyed) return
  const user = `${company.id} ${userNo}`
  const add = (bytes: number) => {
    const sum = (underWay.get(user) ?? 0) + bytes
    if (sum > 5 * longest) throw takesTooMuch()
    if (sum) underWay.set(user, sum)
    else underWay.delete(user)
  }
  add(size)
  reply.raw.once('close', () => add(-size))
}
