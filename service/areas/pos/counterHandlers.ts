/*
 * Maps the actions on a till's counter to their work: some go straight to functions imported from
 * other modules, the rest run their SQL here. A session is a row of pos_cash_reg_start_close and
 * counts as open while its tcr_closetime is null. openCounter inserts that row, checkCounterOpen
 * reads it together with the names to show, and closeCounter fills in the closing figures. The
 * tcr_no that opening returns is what a close must name again, along with its counter. Both cash
 * amounts pass checkCash before the database is touched.
 */
import type { Counter, PosSession, PosCashReg } from '../../../common/actions/pos/posCashReg.ts'
import { tableOf } from '../../../common/dictionary/dictionary.ts'
import { AppError, badRequest, notFound } from '../../core/appError.ts'
import { demandFigure } from '../../entities/checkValues.ts'
import type { Handlers } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { getOptions } from '../../entities/getOptions.ts'
import { userName } from '../../entities/namesakes.ts'
import { lockBooks } from '../ledger/lockBooks.ts'
import { listClosings, readClosing } from './closings.ts'
import { counters, findCounter, listOffered, noCounter, registerCounter, takeCounterOver } from './counterDevices.ts'
import { findOpen, type OpenSession, refuseStranger } from './openSessions.ts'
import { isMoneyAccount, saveMapping } from './storeMappings.ts'

export const counterHandlers: Handlers<typeof PosCashReg> = {
  getUUID: findCounter,
  // With no counter yet the maximum is null, which becomes 0. The number is only read and not
  // reserved, so two callers may get the same one.
  getLastId: async ({ db }) => ({
    data: await db.rows(sql`select coalesce(max(cr_no), 0) as cr_no from pos_cash_regmst`),
  }),
  create: registerCounter,
  getOffered: listOffered,
  takeOver: takeCounterOver,
  // What follows the spread wins over the request, so a caller can neither ask for other columns
  // nor send a key of its own.
  getCounter: (call, request) =>
    getOptions(call, tableOf('PosCashRegmst')!, {
      ...request,
      // The lists choose a counter by its number, which is not its key.
      pk: undefined,
      attributes: ['cr_id', 'cr_no', 'cr_code', 'cr_desc'],
    }) as Promise<never>,

  async openCounter({ db, session }, { tcr_id, tcr_open_amt }) {
    checkCash(tcr_open_amt, 'tcr_open_amt')
    // The row lock makes two openings of one counter take turns, so the second judges its `not
    // exists` after the first has ended.
    const counter = await db.row<Counter>(sql`select cr_store from ${counters} where cr_id = ${tcr_id} for update`)
    if (!counter) throw noCounter()
    const opened = await db.rows(sql`
      insert into pos_cash_reg_start_close (tcr_id, tcr_pos_store_no, tcr_open_amt, tcr_opentime, tcr_open_userno)
      select ${tcr_id}, ${counter.cr_store}, ${tcr_open_amt}, now(), ${session.userNo}
      where not exists (select from pos_cash_reg_start_close where tcr_id = ${tcr_id} and tcr_closetime is null)
      returning *`)
    if (!opened.length) throw new AppError(409, 'duplicate', 'This counter is open already.')
    return opened
  },
  async checkCounterOpen({ db, session }, { tcr_id }) {
    // "User" is who opened the session and cashier is who asks now; they differ when a colleague
    // works at the device.
    const data = await db.rows<PosSession>(sql`
      select tcr_no, tcr_id, tcr_pos_store_no, tcr_open_amt, tcr_opentime, tcr_close_amt, tcr_closetime,
        ${session.company.timeZone}::text as "timeZone",
        json_build_object('cr_code', cr_code, 'cr_desc', cr_desc,
          'Store', json_build_object('st_code', st_code, 'st_name1', st_name1)) as "PosCashRegmst",
        json_build_object('user_login_name', ${userName}) as "User",
        (select ${userName} from usermst where user_no = ${session.userNo}) as cashier
      from pos_cash_reg_start_close join pos_cash_regmst on cr_id = tcr_id join storemst on st_no = tcr_pos_store_no
      join usermst on user_no = tcr_open_userno where tcr_id = ${tcr_id} and tcr_closetime is null`)
    if (!data.length) throw notFound('This counter is closed.')
    return { data }
  },
  async closeCounter({ db, session }, { tcr_no, tcr_id, tcr_close_amt, device_id }) {
    checkCash(tcr_close_amt, 'tcr_close_amt')
    // Bills are stored under the same lock: each is in before this, or finds the session closed.
    await lockBooks(db)
    // Number and counter must belong together: a real tcr_no sent with another counter's tcr_id
    // matches nothing and ends as not found.
    const isThis = sql`tcr_no = ${tcr_no} and tcr_id = ${tcr_id}`
    // Tells an unknown session from a closed one: findOpen finds neither, and refuseStranger would
    // call both closed.
    if (!(await db.row(sql`select from pos_cash_reg_start_close where ${isThis}`))) throw notFound()
    const refusal = refuseStranger(await db.row<OpenSession>(findOpen([tcr_no])), session.userNo, device_id)
    if (refusal) throw refusal
    // now() stands still at the start of the transaction. After a wait for the lock it could lie
    // before bills stored meanwhile, so the closing time comes from clock_timestamp().
    return db.rows(sql`update pos_cash_reg_start_close
      set tcr_close_amt = ${tcr_close_amt}, tcr_closetime = clock_timestamp(), tcr_close_userno = ${session.userNo}
      where ${isThis} returning *`)
  },
  getClosingData: async (call, { tcr_no }) => ({ data: await readClosing(call, tcr_no) }),
  getReportListingData: listClosings,

  // Without a number saveMapping inserts; with one, as in the update below, it changes that
  // mapping.
  storeMapDebtorCreate: (call, mapping) => saveMapping(call, mapping),
  storeMapDebtorUpdate: (call, mapping) => saveMapping(call, mapping, mapping.mv_no),
  getBankAccCode: (call, request) =>
    getOptions(
      call,
      tableOf('Account')!,
      { ...request, where: { acct_activate: 1 }, attributes: ['acct_no', 'acct_code', 'acct_name1'] },
      [isMoneyAccount],
    ) as Promise<never>,
}

/**
 * Zero is refused as well, so a counter can neither open nor close with an empty drawer. The field
 * goes along so that the error can point at it.
 */
function checkCash(amount: number, field: string) {
  if (amount <= 0) throw badRequest('The amount must be greater than 0.', [field])
  demandFigure(amount, { places: 2 }, field)
}
