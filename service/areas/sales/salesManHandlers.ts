/*
 * Answers the look-ups of salesmen: the options of a field, a paged listing, one salesman by
 * number, and the number that a debtor's record holds. The options and the listing first ask
 * readOwn for the salesmen mapped to the signed-in user and narrow their rows to these, unless the
 * mapping is empty. The listing and the look-up by number share one select, so their rows have the
 * same shape.
 */
import type { ReportSalesMan, SalesManDisplay } from '../../../common/actions/sales/reportSalesMan.ts'
import { tableOf } from '../../../common/dictionary/dictionary.ts'
import type { Call, Handlers } from '../../core/call.ts'
import { raw, sql } from '../../database/sql.ts'
import { allOf, hasWords } from '../../entities/conditions.ts'
import { getOptions } from '../../entities/getOptions.ts'

const table = tableOf('SalesMan')!
const display = sql`select slmn_no, slmn_code || ' : ' || slmn_name1 as display_name from salemanmst`

export const salesManHandlers: Handlers<typeof ReportSalesMan> = {
  // The order of the spreads decides: a caller's where may replace slmn_flag, as with [0, 1], but
  // the user's own salesmen come last and replace any slmn_no he sent.
  async getRow(call, request) {
    const own = await readOwn(call)
    return getOptions(call, table, {
      ...request,
      where: { slmn_flag: 1, ...request.where, ...(own.length ? { slmn_no: own } : {}) },
      attributes: ['slmn_no', 'slmn_code', 'slmn_name1'],
    }) as Promise<never>
  },
  async getListing(call, { slmn_no: typed, limit, offset, orderDirection }) {
    const own = await readOwn(call)
    const where = allOf([
      sql`slmn_sys_delete_flag = 0`,
      ...(own.length ? [sql`slmn_no = any(${own})`] : []),
      ...(typed ? [hasWords(table, typed)] : []),
    ])
    // A sort direction can't be a bound value, so the request only picks one of two fixed words.
    const way = raw(orderDirection?.toUpperCase() === 'DESC' ? 'desc' : 'asc')
    // The count has the same where but no limit, so it covers all pages. Sorting by slmn_no as
    // well keeps rows with equal names in a fixed order from page to page.
    const [rows, total] = await Promise.all([
      // A grid pages by ten and names no limit the first time.
      call.db.rows<SalesManDisplay>(
        sql`${display} where ${where} order by display_name ${way}, slmn_no limit ${limit ?? 10} offset ${offset ?? 0}`,
      ),
      call.db.row<{ count: number }>(sql`select count(*) as count from salemanmst where ${where}`),
    ])
    return { data: { rows, count: total!.count } }
  },
  async getSalesman({ db }, { slmn_no }) {
    const rows = await db.rows<SalesManDisplay>(sql`${display} where slmn_no = ${slmn_no} and slmn_sys_delete_flag = 0`)
    return { data: { rows, count: rows.length } }
  },
  getDebtorSalesman: async ({ db }, { dbtr_no }) => ({
    data: await db.rows(
      sql`select dbtr_salesman_no from debtormst where dbtr_no = ${dbtr_no} and dbtr_sys_delete_flag = 0`,
    ),
  }),
}

/** The salesmen for whom the user sells; none means all. */
const readOwn = async ({ db, session }: Call): Promise<number[]> =>
  (await db.rows<{ slmn_no: number }>(sql`select slmn_no from usersalesmanmap where user_no = ${session.userNo}`)).map(
    ({ slmn_no }) => slmn_no,
  )
