/*
 * Ties devices to the counters they sell as, through cr_userdefine1 of the counter. findCounter
 * and listOffered only read; registerCounter and takeCounterOver first lock the counters, then
 * check, then free the device's former counter, and only then give it the new one. That order
 * keeps a device from holding two counters, and the lock keeps two devices from passing the same
 * check together.
 */
import type { ActionInput } from '../../../common/actions/action.ts'
import type { Counter, OfferedCounter, PosCashReg } from '../../../common/actions/pos/posCashReg.ts'
import { tableOf } from '../../../common/dictionary/dictionary.ts'
import { ownBrowser, sharedBrowser } from '../../../common/rules/tillDevices.ts'
import { usualLength } from '../../../common/rules/usualLength.ts'
import { AppError, badRequest, notFound } from '../../core/appError.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { unstorable } from '../../entities/checkValues.ts'
import { userName } from '../../entities/namesakes.ts'
import { change, insert } from '../../entities/save.ts'
import { tillMappings } from '../sales/tillMappings.ts'

/**
 * Stands in a query like a table named counter. Deleted counters are left out here, so their
 * numbers and devices can be used again.
 */
export const counters = sql`(select pos_cash_regmst.*, st_code, st_name1
  from pos_cash_regmst join storemst on st_no = cr_store where cr_sys_delete_flag = 0) counter`
export const noCounter = () => notFound('Cash Register Not Register Yet.')
/**
 * Needs cr_id from the surrounding query; a session without a closing time counts as open.
 */
const isOpen = sql`tcr_id = cr_id and tcr_closetime is null`

/** The counter that a device sells as. */
export async function findCounter({ db }: Call, { cr_userdefine1 }: ActionInput<typeof PosCashReg.getUUID>) {
  const data = await db.rows<Counter>(sql`select cr_id, cr_no, cr_store, cr_code, cr_desc, cr_userdefine1,
    st_code, st_name1 from ${counters} where cr_userdefine1 = ${cr_userdefine1}`)
  if (!data.length) throw noCounter()
  // Doubtful as soon as one counter belongs to a browser of its own, or a mapped store has no
  // counter. The query has no table of its own and so gives exactly one row, hence the assertion
  // below.
  const others = await db.row<{ isDoubtful: boolean }>(sql`select
    exists (select from ${counters} where starts_with(cr_userdefine1, ${ownBrowser}))
    or exists (select from ${tillMappings} where mv_source_key1 not in (select cr_store from ${counters}))
    as "isDoubtful"`)
  return { data, ...others! }
}

/** Every counter, with who has it open. */
export const listOffered = async ({ db, session }: Call) => ({
  data: await db.rows<OfferedCounter>(sql`select cr_id, cr_no, cr_store, cr_code, cr_desc, cr_userdefine1,
    st_code, st_name1, tcr_opentime, ${userName} as user_login_name from ${counters}
    left join pos_cash_reg_start_close on ${isOpen} left join usermst on user_no = tcr_open_userno order by cr_no`),
  timeZone: session.company.timeZone,
})

/** Makes a new counter for a device. */
export async function registerCounter(
  call: Call,
  { store_no, cr_no, counter_name, device_id, given_up }: ActionInput<typeof PosCashReg.create>,
): Promise<object[]> {
  const { db } = call
  // Trimmed before the checks, so that a name or device of mere spaces is refused as missing.
  const [name, device] = [counter_name.trim(), device_id.trim()]
  if (!name) throw badRequest('You need to enter Counter Name to proceed!', ['cr_desc'])
  if (name.length > usualLength) throw unstorable(tableOf('PosCashRegmst')!, { cr_desc: name }, ['cr_desc'])
  if (!device || cr_no < 1) throw badRequest('A value is too large or can not be read.', ['device_id', 'cr_no'])
  // Must precede the checks below. Of two devices asking for number 5, the second waits here, then
  // finds it taken and gets the 409.
  await lockCounters(call)
  if (!(await db.row(sql`select from ${tillMappings} where mv_source_key1 = ${store_no}`)))
    throw badRequest('Please check debtor mapping!', ['store_no'])
  // The counter that the device agrees to leave. The identity shared by all browsers can leave
  // none, since others may be selling under it.
  const left = device === sharedBrowser ? null : given_up
  // If the device holds counter 7, the call passes only with 7 given up; with null, any counter of
  // this device stops it.
  if (await db.row(sql`select from ${counters} where cr_userdefine1 = ${device} and cr_id is distinct from ${left}`))
    throw new AppError(409, 'duplicate', 'This device has a counter already.')
  if (await db.row(sql`select from ${counters} where cr_no = ${cr_no}`))
    throw new AppError(409, 'duplicate', 'Another counter has just taken this number. Please try again.')
  // Before the insert: afterwards the search by device would also find the new counter.
  await giveUpCounter(call, device)
  const values = { cr_store: store_no, cr_no, cr_code: String(cr_no), cr_desc: name, cr_userdefine1: device }
  return [await insert(call, tableOf('PosCashRegmst')!, values)]
}

/** Lets a device sell as a counter that exists. The one that all browsers share stays theirs. */
export async function takeCounterOver(
  call: Call,
  { cr_id, device_id, held_by }: ActionInput<typeof PosCashReg.takeOver>,
): Promise<object[]> {
  const device = device_id.trim()
  await lockCounters(call)
  const counter = await call.db.row<Counter>(sql`select cr_id, cr_store, cr_userdefine1 from ${counters}
    where cr_id = ${cr_id}`)
  if (!counter) throw noCounter()
  const holder = counter.cr_userdefine1 ?? ''
  // Asking again for a counter that is already the device's own changes nothing and succeeds.
  if (holder === device) return [counter]
  // held_by is the holder the caller believes in. If it differs from what is found under the lock,
  // the counter has changed hands meanwhile and the caller has to look again.
  if (holder !== (held_by ?? ''))
    throw new AppError(409, 'duplicate', 'Another device has just been registered for this counter.')
  const isShared = holder === sharedBrowser
  // No device may take on the shared identity, and the shared counter is open only to devices
  // marked as browsers of their own.
  if (!device || device === sharedBrowser || (isShared && !device.startsWith(ownBrowser)))
    throw badRequest('All browsers without a counter of their own share this one.', ['device_id'])
  await giveUpCounter(call, device)
  // For the shared counter nothing is written to it: the browser has merely let go of its own
  // counter.
  return [isShared ? counter : await setDevice(call, counter, device)]
}

/**
 * Exclusive mode still lets others read the counters but holds back writers and other callers of
 * this lock. It lasts until the transaction ends, so the caller must run in one.
 */
const lockCounters = ({ db }: Call) => db.run(sql`lock table pos_cash_regmst in exclusive mode`)

/**
 * Null leaves the counter without a device, free to be taken over.
 */
const setDevice = (call: Call, { cr_id, cr_store }: Counter, cr_userdefine1: string | null) =>
  change(call, tableOf('PosCashRegmst')!, { cr_id, cr_store }, { cr_userdefine1 })

/** A drawer that nobody has counted must not be left behind. */
async function giveUpCounter(call: Call, device: string) {
  // A device without a counter finds no row, and there is nothing to give up.
  const counter = await call.db.row<Counter & { isOpen: boolean }>(sql`select cr_id, cr_store,
    exists (select from pos_cash_reg_start_close where ${isOpen}) as "isOpen"
    from ${counters} where cr_userdefine1 = ${device}`)
  // Thrown before anything is written, so the device keeps its counter until the session is
  // closed.
  if (counter?.isOpen) throw new AppError(409, 'counter_open', 'Close the counter of this device first.')
  if (counter) await setDevice(call, counter, null)
}
