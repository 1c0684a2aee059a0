import { type ClockTime, ExtendedTimeSheet } from '../../../../common/actions/attendance/clocks/timeSheet.ts'
import { resource } from '../../../core/resource.ts'
import { localDBService } from '../../../core/localDBService.ts'

/** Records of one request. */
const partSize = 200

let running: Promise<{ success: boolean }> | undefined

export const dispatchService = {
  /**
   * Sends the clocks that stations have queued for the current company; only what was answered leaves the queue. Who
   * asks while a resend is under way gets that one's outcome. Fails when a request does.
   */
  syncClocktimes(): Promise<{ success: boolean }> {
    running ??= resend().finally(() => {
      running = undefined
    })
    return running
  },
}

async function resend(): Promise<{ success: boolean }> {
  const queue = await localDBService.getClockTimes<ClockTime>()
  for (let start = 0; queue && start < queue.data.length; start += partSize) {
    const part = queue.data.slice(start, start + partSize)
    const answer = await resource(ExtendedTimeSheet).create({ clocktimes: part, type: 'qelkeyin' })
    const answered = part.filter((_, place) => answer?.clocktimes?.[place])
    await localDBService.removeClockTime({ compId: queue.compId, data: answered })
    if (answered.length < part.length) return { success: false }
  }
  return { success: true }
}
