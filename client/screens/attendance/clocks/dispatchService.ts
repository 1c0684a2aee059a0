import { clockRoutes } from '../../../../common/actions/attendance/clocks/clockRoutes.ts'
import { type ClockTime, ExtendedTimeSheet } from '../../../../common/actions/attendance/clocks/timeSheet.ts'
import { resource } from '../../../core/resource.ts'
import { localDBService } from '../../../core/localDBService.ts'
import { mayChange } from '../../../core/mayChange.ts'

/** Records of one request. */
const partSize = 200
/** Milliseconds that they may take. An answer that never comes must not hold up the queue until the next reload. */
const patience = 600_000

/** What came of a resend. */
export interface Sent {
  /** Everything was answered. */
  success: boolean
  /** Clocks whose employee nobody found. They stay in the queue. */
  unknown: readonly ClockTime[]
}

let running: Promise<Sent> | undefined

export const dispatchService = {
  /**
   * Sends the clocks that stations have queued for the current company; only what was filed leaves the queue. Whoever
   * asks while a resend is under way gets that one's outcome. Fails when a request does.
   */
  syncClocktimes(): Promise<Sent> {
    running ??= resend().finally(() => {
      running = undefined
    })
    return running
  },

  /** The same for a page that is no station: a phone that was one for a minute may have its connection only now. */
  async sendLeft(): Promise<void> {
    if ((await localDBService.getClockTimes()) && (await mayChange(clockRoutes.station)))
      await dispatchService.syncClocktimes()
  },

  /** Drops clocks for good. */
  async clear(clocks: readonly ClockTime[]): Promise<void> {
    const queue = await localDBService.getClockTimes<ClockTime>()
    if (queue) await localDBService.removeClockTime({ ...queue, data: [...clocks] })
  },
}

async function resend(): Promise<Sent> {
  const queue = await localDBService.getClockTimes<ClockTime>()
  const unknown: ClockTime[] = []
  for (let start = 0; queue && start < queue.data.length; start += partSize) {
    // A tablet may have been signed in to another company meanwhile, or another tab have sent them.
    const current = await localDBService.getClockTimes<ClockTime>()
    if (current?.compId !== queue.compId || current.server !== queue.server) return { success: !current, unknown }
    const part = queue.data.slice(start, start + partSize)
    const answer = await resource(ExtendedTimeSheet, patience).create({ clocktimes: part, type: 'qelkeyin' })
    const results = part.map((clock, place) => ({ clock, found: answer?.clocktimes?.[place]?.data.empExist }))
    const filed = results.flatMap(({ clock, found }) => (found === 1 ? clock : []))
    await localDBService.removeClockTime({ ...queue, data: filed })
    unknown.push(...results.flatMap(({ clock, found }) => (found === 0 ? clock : [])))
    if (results.some(({ found }) => found === undefined)) return { success: false, unknown }
  }
  return { success: true, unknown }
}
