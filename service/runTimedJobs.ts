import { removeExpired, removeExpiredSignIns } from './areas/access/removeExpired.ts'
import { forgetExpired } from './areas/access/sessions.ts'
import { ringWaiting } from './areas/approval/ringWaiting.ts'
import { tellWithoutPlans } from './areas/attendance/schedules/tellWithoutPlans.ts'
import { removeUnfinished } from './areas/companies/companies.ts'
import { asService } from './areas/companies/equipCompany.ts'
import { smallestFirst } from './areas/companies/smallestFirst.ts'
import { deliverBroadcasts } from './areas/notifications/deliverBroadcasts.ts'
import { ringOffice } from './areas/sales/ringBell.ts'
import type { Company, Service } from './core/call.ts'
import { logFault } from './core/logFault.ts'

/**
 * What is done at the start and every hour, by one service at a time. On its way it upgrades the companies that nobody
 * has used since a new version came; a large one takes long, so the smallest come first.
 */
export async function runTimedJobs(service: Service): Promise<void> {
  const { database } = service
  const report = (company?: Company) => (error: unknown) => {
    if (!database.isClosed) logFault('A timed job failed', error, { company })
  }
  forgetExpired()
  await database
    .alone('timed jobs', async () => {
      await removeExpired(database)
      await removeUnfinished(database)
      for (const company of await smallestFirst(service))
        await asService(service, company, async (call) => {
          await removeExpiredSignIns(call.db)
          await deliverBroadcasts(call)
          await ringWaiting(call)
          await tellWithoutPlans(call)
          await ringOffice(call)
        }).catch(report(company))
    })
    .catch(report())
}
