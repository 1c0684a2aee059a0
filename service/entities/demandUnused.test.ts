/*
 * Checks, for the tables whose records others can name, that a record is refused deletion while a
 * live row names it, and goes once none does. For one column after another it lays a naming row,
 * tries the deletion and takes the row out of the way, so that each refusal stands for a single
 * column. The targets come from the dictionary while the file loads, so a new table or column is
 * tested without a change here.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { tableOf, tables } from '../../common/dictionary/dictionary.ts'
import { titleOf } from '../../common/dictionary/labels.ts'
import type { Column, Table } from '../../common/dictionary/table.ts'
import type { Row } from '../core/call.ts'
import { deleteFlagOf } from '../database/schema.ts'
import { name, sql } from '../database/sql.ts'
import { openShop, type Shop } from '../testing/openShop.ts'
import { type Caller, openTestService, type TestService } from '../testing/openTestService.ts'

let tested: TestService
let admin: Caller
let shop: Shop
beforeAll(async () => {
  tested = await openTestService()
  admin = await tested.signIn('admin')
  shop = openShop(tested)
})
afterAll(() => tested.close())

/** What names a record and still lets it go: logs, last-used marks, parts, repeated columns. Sums do so, too. */
const passing = new Set(
  `AuditOrderHeader AuditOrderDetail AuditBillHeader AuditBillDetail ProductCostHistory ProductLogs ProductRecently
  SummaryPrdtMovementByStore
  BillControl.bilctrl_last_debtor BillControl.bilctrl_last_store
  Repack.repk_product_no ProductPriceCategorymst.ppc_product_no CustPreplanmst.pre_debtor_no
  CustPreplanmst.pre_product_no LeaveSchemeItem.lshd_id OrderDetail.dt_customer OrderDetail.dt_salesman
  OrderDetail.dt_acc_no OrderDetail.dt_source OrderDetail.dt_job OrderDetail.dt_store
  OrderDelivery.dlv_customer OrderDelivery.dlv_delto OrderDelivery.dlv_product_no BillDetail.dt_customer
  BillDetail.dt_salesman BillDetail.dt_acc_no BillDetail.dt_source BillDetail.dt_job`.split(/\s+/),
)
/**
 * The same four entities as in `demandUnused.ts`, written out again: a change there is needed
 * here, too.
 */
const ownRules = ['User', 'Role', 'Employee', 'ApprovalBudget']

/** The columns that can name a record of a table; a party's also by its side. */
const namesOf = ({ entity }: Table) =>
  tables.flatMap((table) =>
    Object.entries(table.columns)
      .filter(([, { to, side }]) => to === entity || (side && ['Debtor', 'Creditor'].includes(entity)))
      .map(([field, column]) => ({ table, field, column })),
  )

let counter = 0
const sampleOf = ({ type, size = 20, choices, initial }: Column): unknown => {
  counter++
  if (choices ?? initial) return initial ?? choices![0]![0]
  if (type === 'time') return '08:30'
  // The month runs from 01 to 09, so one digit after the 0 is enough: a counter of 8 gives
  // 2026-09-27, 9 gives 2026-01-27.
  if (type === 'date' || type === 'dateTime') return `2026-0${1 + (counter % 9)}-27`
  // Cut from the left, because the last digits are those that change: T1234 in a column of size 3
  // becomes 234.
  return ['code', 'text', 'word', 'note'].includes(type) ? `T${counter}`.slice(-size) : 1_000_000 + counter
}

/** Lays a row straight into its table, as any call may have left it, and answers its key. */
async function lay(table: Table, values: Row = {}): Promise<number> {
  const row: Row = {}
  for (const [field, column] of Object.entries(table.columns))
    if (table.key.includes(field) || column.required || column.type === 'date' || column.initial !== undefined)
      if (column.type !== 'serial') row[field] = sampleOf(column)
  Object.assign(row, values)
  return shop.insert(table.table, table.key.at(-1)!, row)
}

const targets = tables.filter(
  (table) => table.writers !== 'calls' && !ownRules.includes(table.entity) && namesOf(table).length,
)

test.each(targets.map((table) => [table.entity, table] as const))(
  'a record of %s stays while something names it',
  async (entity, table) => {
    const key = await lay(table)
    const remove = () => admin.delete(`/api/${entity}/${key}`)
    const kept: Row = {}
    const wanted: Row = {}
    for (const { table: user, field, column } of namesOf(table)) {
      // A column of references holds a list with commas. With another number before it, as in
      // `7,42`, the key is found only if the list is taken apart.
      const value = column.type === 'references' ? `7,${key}` : key
      const side = column.side && { [column.side]: entity === 'Creditor' ? 'AP' : 'AR' }
      await lay(user, { [field]: value, ...side })
      const place = `${user.entity}.${field}`
      // Rows that let the record go are not cleared away. They stay until the end, where the last
      // deletion has to succeed in spite of them.
      if (user.sumsOf || passing.has(user.entity) || passing.has(place)) continue
      wanted[place] = [409, [titleOf(tableOf(user.entity.replace(/Detail$/, 'Header')) ?? user)]]
      const { status, body } = await remove()
      kept[place] = [status, body.fields]
      // A deleted record keeps no other.
      const flag = deleteFlagOf(user)
      // Compared as text, since the column may hold a number or a list.
      const isNaming = sql`${name(field)}::text = ${String(value)}`
      // Without this step the next refusal would name this table as well, and not only the one
      // expected.
      await shop.rows(
        flag
          ? sql`update ${name(user.table)} set ${name(flag)} = 1 where ${isNaming}`
          : sql`delete from ${name(user.table)} where ${isNaming}`,
      )
    }
    // Compared once for all columns, so that a failure shows each place that went wrong and not
    // just the first.
    expect(kept).toEqual(wanted)
    expect((await remove()).status).toBe(200)
  },
)

test('what documents under the lock of the books name is marked for it', () => {
  const documents = `OrderHeader OrderDetail BillHeader BillDetail MiddleClaimMemo MiddleReceiptAck MiddleLedgerHeader`
  const named = documents.split(' ').flatMap((entity) => Object.values(tableOf(entity)!.columns).map(({ to }) => to))
  const unmarked = targets.filter(({ entity, keptFor }) => named.includes(entity) && !keptFor)
  // Compares names instead of a count, so that a failure tells which entities lack the mark.
  expect(unmarked.map(({ entity }) => entity)).toEqual([])
})
