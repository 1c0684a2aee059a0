import type { Call, Company, Service } from '../../core/call.ts'
import { logFault } from '../../core/logFault.ts'
import type { Db } from '../../database/database.ts'
import { announce } from '../../database/News.ts'
import { Shares } from '../../database/Shares.ts'
import { sql } from '../../database/sql.ts'
import { createIndexes, updateTables } from '../../database/updateSchema.ts'
import { mendOlderUsers } from '../access/mendOlderUsers.ts'
import { forgetSessions } from '../access/sessions.ts'
import { keepOfferedGraphs } from '../dashboard/keepOfferedGraphs.ts'
import { gatherOlder } from '../ledger/gatherBalances.ts'
import { nameOlderTaxes } from '../ledger/nameOlderTaxes.ts'
import { settleOlderCredits } from '../ledger/settle.ts'
import { nameOlderSaves } from '../sales/audits.ts'
import { deliverOlderPurchases } from '../sales/deliveries/deliverOlderPurchases.ts'
import { recountUndelivered } from '../sales/deliveries/recountUndelivered.ts'
import { tellExchanged } from '../sales/deliveries/tellExchanged.ts'
import { mendOlderBarcodes } from '../sales/mendOlderBarcodes.ts'
import { mendOlderSales } from '../sales/mendOlderSales.ts'
import { mendOlderPrices } from '../sales/productRule.ts'
import { tellOffice } from '../sales/ringBell.ts'
import { storeOpenOrders } from '../sales/storeRule.ts'
import { mendOlderBills } from '../admin/payBills.ts'
import { mendOlderBudgets } from '../approval/generateBudgets.ts'
import { settleLeavers } from '../approval/settleDays.ts'
import { fileOlderClocks, mendOlderAttendance, returnLastLeave } from '../attendance/mendOlderAttendance.ts'
import { relistCompany } from './companies.ts'
import { callOf, equipCompany, noteVersion, versionPrint } from './equipCompany.ts'
import { mendExpenseTaxes } from './localRecords.ts'
import { makeOlderTextsAlike } from './makeOlderTextsAlike.ts'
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

/** Companies that are upgraded at one time; each takes a connection beside those of the pool. */
const turns = new Shares(6)

/**
 * Brings a company to this version, in many transactions, so that a large one leaves others their turn. What a kill has
 * cut short is begun anew, and each of them finds what it did before. Unless `isThorough`, a company that another
 * service has upgraded meanwhile is left alone. False when something was left undone: the log tells what, and the next
 * start tries again.
 */
export function upgradeCompany(service: Service, company: Company, isThorough = false): Promise<boolean> {
  const { database } = service
  const { schema } = company
  const inTurn = <T>(work: (db: Db) => Promise<T>) => database.ahead(schema, work)
  const isThis = sql`id = ${company.id}`
  const upgrade = async () => {
    const [state] = await database.rows<{ is_outdated: boolean; had: number | null }>(sql`
      select ${isOutdated} as is_outdated, (given ->> 'mends')::integer as had from kestrova.companies where ${isThis}`)
    if (!state?.is_outdated && !isThorough) return true
    const indexes = await database.rebuild(schema, (db) => updateTables(db, schema))
    const faults: string[] = []
    for (const index of indexes) faults.push(...(await inTurn((db) => createIndexes(db, [index]))))
    faults.push(...(await inTurn((db) => equipCompany(service, db, company))))
    const lacking = Object.entries(mends).flatMap(([number, some]) => (Number(number) > (state?.had ?? 0) ? some : []))
    // A company that is several versions behind lacks some of them twice.
    for (const mend of new Set(lacking)) await inTurn((db) => mend(callOf(service, db, company)))
    for (const fault of faults) logFault(fault, undefined, { company })
    await inTurn(async (db) => {
      await noteVersion(db, company, faults.length ? '' : versionPrint)
      forgetSessions(db, company)
    })
    return !faults.length
  }
  return turns.run(() => database.alone(`upgrade of ${schema}`, upgrade), schema)
}

type Step = (call: Call) => Promise<unknown>

/**
 * What older versions stored otherwise than this one. Each is mended in a transaction of its own, and after a kill once
 * more.
 */
const steps: readonly Step[] = [
  ...makeOlderTextsAlike,
  ({ db, session: { company } }) =>
    db.run(sql`update companymst set comp_custid = ${company.custId} where comp_id = 1 and comp_custid is null`),
  ({ db }) =>
    db.run(sql`update qel_widget set widget_mobile = 1 where widget_component_tag = 'kv-wgt-time-attendance'`),
  ({ db }) => mendOlderSales(db),
  // They let the kind of a receive type be translated, and booked its cash as money in the bank.
  ({ db }) =>
    db.run(sql`update listofvaluemst set list_remark = case list_code when 'CSH' then 'Cash' else 'Cheque' end
      where list_type = 'receive_type' and list_code in ('CSH', 'CHQ')
        and coalesce(list_remark, '') not in ('Cash', 'Cheque', 'Transfer')`),
  mendOlderPrices,
  ({ db }) => restoreRecords(db),
  async ({ db, session: { company } }) => {
    // They kept the first name at the sign-in, and the time zone out of the company's own record.
    await db.run(
      sql`update companymst set comp_time_zone = ${company.timeZone} where comp_id = 1 and comp_time_zone is null`,
    )
    await relistCompany(db, company)
  },
  mendOlderAttendance,
  // They kept the leave of who had left before it began.
  (call) => settleLeavers(call, sql`num_nonnulls(emp_dateresigned, emp_dateretired) > 0`),
  ({ db }) => mendOlderBudgets(db),
  ({ db }) => keepOfferedGraphs(db),
  // They told nobody of the documents that wait for a decision.
  ({ db }) => db.run(tellOffice()),
  ({ db }) => mendOlderBills(db),
  ({ db }) => gatherOlder(db),
  ({ db }) => nameOlderTaxes(db),
  mendExpenseTaxes,
  mendOlderUsers,
  ({ db }) => nameOlderSaves(db),
  async ({ db, session: { company } }) => {
    // They listed a company before it had a user, and some never got one.
    const isEmpty = sql`id = ${company.id} and not exists (select from usermst)`
    if (await db.run(sql`update kestrova.companies set is_whole = false where ${isEmpty}`))
      db.atEnd(announce('companies'))
  },
]

const laterSteps: readonly Step[] = [
  // They lost the second shift of who had clocked out of the first and stayed for it.
  fileOlderClocks,
  // They left what was ordered before there was a store without one.
  ({ db }) => storeOpenOrders(db),
  // They left open what a supplier had brought where its order bore a later day than his bill.
  ({ db }) => deliverOlderPurchases(db),
]

const newSteps: readonly Step[] = [
  // They lost hours of who came unplanned to two places in a day, or forgot to clock in.
  fileOlderClocks,
]

const newestSteps: readonly Step[] = [
  // They lost the shift of who forgot to clock in and stayed for the evening, and paid who was away until then, or at
  // home between two days on which he had come long before his shift. Work by day stood as overtime of the evening before.
  fileOlderClocks,
  // They left out the leave of who was set inactive before his last day.
  returnLastLeave,
  tellExchanged,
]

const clockSteps: readonly Step[] = [
  // They paid the meals that were clocked on long evenings, and drivers who had clocked at a customer as their shift ended
  // until the next morning.
  fileOlderClocks,
]

const breakSteps: readonly Step[] = [
  // They took who clocks several breaks, and forgot his in or out, for late or gone early.
  fileOlderClocks,
]

const placeSteps: readonly Step[] = [
  // They took who clocks at a yard and at customers' houses for gone in between, once he came back late, and who came
  // before five in place of his late shifts for there all night. They lost the shift of who had forgotten to clock in and
  // came back in the evening. Work by day stood as overtime of an evening that had lasted until five.
  fileOlderClocks,
]

const errandSteps: readonly Step[] = [
  // They paid the lunch of who went out for some minutes on a day without a plan, or nothing, or until the next morning.
  fileOlderClocks,
]

const eveningSteps: readonly Step[] = [
  // They kept the marks of Thai that was copied from PDFs, by which no search finds it any more.
  ...makeOlderTextsAlike,
  // They kept the blanks of barcodes that were copied as they are printed, and no till found these.
  ({ db }) => mendOlderBarcodes(db),
  // They took the evenings at home of who comes early for nights, and lost the day on which he had forgotten to clock out.
  // And a colleague's long evening, for which somebody had stayed after his own short shift.
  fileOlderClocks,
]

const dawnSteps: readonly Step[] = [
  // They took the nights at home of who was called in four hours ahead of his shift on two mornings in a row.
  // And those of who was called while his standby was planned as overtime until the next morning.
  fileOlderClocks,
  // They counted open orders with kegs and their empties by the wrong share against the credit limit.
  ({ db }) => recountUndelivered(db),
]

const morningSteps: readonly Step[] = [
  // They took the night at home of who came early on a free day, after a late shift with planned overtime.
  // And the evening of who forgot to clock out of a second shift that begins shortly after the first was lost.
  // They began the next day with the out that somebody had entered for a night.
  // They paid a shift that was changed with a colleague's as overtime, where some was planned around the own one, or lost it.
  fileOlderClocks,
  // They let a payment to a supplier settle his oldest bill, though it bore the number of another.
  ({ db }) => settleOlderCredits(db),
]

const lunchSteps: readonly Step[] = [
  // They paid the lunch between a day's two shifts where only one end of it was clocked.
  fileOlderClocks,
]

/**
 * The steps by the number with which they came. A company has them once: what its people do afterwards may look like an
 * older version's fault, such as a shift that is planned by hand for a holiday.
 */
const mends: Readonly<Record<number, readonly Step[]>> = {
  3: steps,
  4: laterSteps,
  5: newSteps,
  6: newestSteps,
  7: clockSteps,
  8: breakSteps,
  9: placeSteps,
  10: errandSteps,
  11: eveningSteps,
  12: dawnSteps,
  13: morningSteps,
  14: lunchSteps,
}
