import {
  type ClockRecord,
  type ClockRequestType,
  ExtendedTimeSheet,
} from '../../../../common/actions/attendance/clocks/timeSheet.ts'
import { HttpFailure } from '../../../core/http.ts'
import { resource } from '../../../core/resource.ts'

/** Milliseconds that somebody standing at the clock waits for an answer. */
export const patience = 10_000

/**
 * Sends one clock and answers its result, or the text that tells why there is none. A connection that hangs counts as
 * lost; should the clock have arrived after all, the one made in its place is a repeat and does no harm.
 */
export async function sendClock(data: ClockRecord, type: ClockRequestType) {
  const answer = await resource(ExtendedTimeSheet, patience).create({ clocktimes: [{ data }], type })
  return { result: answer?.clocktimes?.[0], msg: answer?.msg ?? 'Got some error' }
}

/** The service has looked at the clock and won't have it, so no other road is worth trying. */
export const isRefusal = (failure: unknown): boolean => failure instanceof HttpFailure && failure.status === 400

/** The sender may not clock, or no more. At a station that is its user, whom nobody in the line can help. */
export const isForbidden = (failure: unknown): boolean => failure instanceof HttpFailure && failure.status === 403
