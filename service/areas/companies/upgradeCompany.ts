import type { Call, Company, Service } from '../../core/call.ts'
import { announce } from '../../database/News.ts'
import { sql } from '../../database/sql.ts'
import { mendOlderUsers } from '../access/mendOlderUsers.ts'
import { forgetSessions } from '../access/sessions.ts'
import { keepOfferedGraphs } from '../dashboard/keepOfferedGraphs.ts'
import { gatherOlder } from '../ledger/gatherBalances.ts'
import { nameOlderSaves } from '../sales/audits.ts'
import { deliverOlder } from '../sales/deliverStored.ts'
import { mendOlderPrices } from '../sales/productRule.ts'
import { tellOffice } from '../sales/ringBell.ts'
import { mendOlderBills } from '../admin/payBills.ts'
import { mendOlderBudgets } from '../approval/generateBudgets.ts'
import { settleDays } from '../approval/settleDays.ts'
import { mendOlderAttendance } from '../attendance/mendOlderAttendance.ts'
import { relistCompany } from './companies.ts'
import { callOf, equipCompany, versionPrint } from './equipCompany.ts'
import { restoreRecords } from './restoreRecords.ts'

const isOutdated = sql`obj_description(to_regnamespace(schema), 'pg_namespace') is distinct from ${versionPrint}`

/** Lets each company of an older version be upgraded when it is first used, so that none waits for all the others. */
export async function upgradeWhenUsed(service: Service): Promise<void> {
  const { database, companies } = service
  for (const { id } of await database.rows<{ id: number }>(
    sql`select id from kestrova.companies where ${isOutdated}`,
  )) {
    const company = companies.find(id)
    if (company) database.beforeUse(company.schema, () => upgradeCompany(service, company))
  }
}

/**
 * Brings a company to this version, all or nothing. Unless `isThorough`, one that another service has upgraded meanwhile
 * is left alone. False when something was left undone.
 */
export const upgradeCompany = (service: Service, company: Company, isThorough = false): Promise<boolean> =>
  service.database.rebuild(company.schema, async (db) => {
    const isThis = sql`id = ${company.id}`
    if (!isThorough && !(await db.row(sql`select from kestrova.companies where ${isThis} and ${isOutdated}`)))
      return true
    const isWhole = await equipCompany(service, db, company)
    await completeRecords(callOf(service, db, company))
    forgetSessions(db, company)
    // Older versions listed a company before it had a user, and some never got one.
    if (
      await db.run(
        sql`update kestrova.companies set is_whole = false where ${isThis} and not exists (select from usermst)`,
      )
    )
      db.atEnd(announce('companies'))
    return isWhole
  })

/** Mends what older versions stored otherwise than this one. */
async function completeRecords(call: Call) {
  const { db } = call
  const { company } = call.session
  await db.run(sql`update companymst set comp_custid = ${company.custId} where comp_id = 1 and comp_custid is null`)
  await db.run(sql`update qel_widget set widget_mobile = 1 where widget_component_tag = 'kv-wgt-time-attendance'`)
  await deliverOlder(db)
  await mendOlderPrices(db)
  await restoreRecords(db)
  // They kept the first name at the sign-in, and the time zone out of the company's own record.
  await db.run(
    sql`update companymst set comp_time_zone = ${company.timeZone} where comp_id = 1 and comp_time_zone is null`,
  )
  await relistCompany(db, company)
  await mendOlderAttendance(call)
  // They kept the leave of who had left before it began.
  await settleDays(call, sql`num_nonnulls(emp_dateresigned, emp_dateretired) > 0`)
  await mendOlderBudgets(db)
  await keepOfferedGraphs(db)
  // They told nobody of the documents that wait for a decision.
  await db.run(tellOffice())
  await mendOlderBills(db)
  await gatherOlder(db)
  await mendOlderUsers(call)
  await nameOlderSaves(db)
}
