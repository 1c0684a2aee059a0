import { tableOf, tables } from '../../../common/dictionary/dictionary.ts'
import type { Table } from '../../../common/dictionary/table.ts'
import type { Db } from '../../database/database.ts'
import { deleteFlagOf, uniqueSetsOf } from '../../database/schema.ts'
import { join, name, raw, type Sql, sql } from '../../database/sql.ts'
import { allOf, isLive } from '../../entities/conditions.ts'
import { neededRecords } from './standard/neededRecords.ts'

/** What earlier versions let go while other records named it. Each stands before those that it names itself. */
const unkept =
  `Approval BankAccount BankBranch Bank Job DeliveryAddress Area State Country EmployeeCategory EmployeeType
  JobTitle Language PaymentMethod PriceCategory Project`.split(/\s+/)

/**
 * Brings back what was deleted although the system needs it, or a record that people keep still names it: without it
 * such requests, orders and leave are refused for good.
 */
export async function restoreRecords(db: Db): Promise<void> {
  for (const [entity, rows] of Object.entries(neededRecords)) {
    const ways = rows.map((row) => Object.entries(row).map(([field, value]) => sql`${name(field)} = ${value}`))
    await restore(db, tableOf(entity)!, sql`(${join(ways.map(allOf), ' or ')})`)
  }
  // Without its type a document can't be saved again.
  const namesType = sql`hd_doc = bilctrl_doc and hd_type2 = bilctrl_name`
  const isNamed = sql`(exists (select from ord_header where ${namesType})
    or exists (select from bill_header where ${namesType}))`
  await restore(db, tableOf('BillControl')!, isNamed)
  for (const entity of unkept) {
    const table = tableOf(entity)!
    const key = sql`${name(table.table)}.${name(table.key[0]!)}`
    const uses = tables.flatMap((user) =>
      Object.entries(user.columns)
        .filter(([, { to, type, keeps }]) => to === entity && type === 'reference' && keeps !== false)
        .filter(() => user.writers !== 'calls')
        .map(([field]) => allOf([sql`used.${name(field)} = ${key}`, ...isLive(user)]))
        .map((where) => sql`exists (select from ${name(user.table)} used where ${where})`),
    )
    await restore(db, table, sql`(${join(uses, ' or ')})`)
  }
}

/**
 * Where a live record has taken the code meanwhile, the old one's gets its number added. One whose code is its key can't be
 * called otherwise: it stays deleted, and the live one stands for it.
 */
async function restore(db: Db, table: Table, where: Sql): Promise<void> {
  const flag = deleteFlagOf(table)
  if (!flag) return
  const stored = name(table.table)
  const [set = table.key] = uniqueSetsOf(table)
  const code = set.at(-1)!
  const valueOf = (field: string, row = stored) => sql`lower(${row}.${name(field)}::text)`
  const isSame = set.map((field) => sql`${valueOf(field, raw('other'))} = ${valueOf(field)}`)
  const added = sql`'-' || ${name(table.key[0]!)}`
  const isFixed = table.key.includes(code)
  const renamed = isFixed
    ? name(code)
    : sql`case when is_taken then left(${name(code)}, ${table.columns[code]!.size ?? 20} - length(${added})) || ${added}
        else ${name(code)} end`
  await db.run(sql`
    update ${stored} set ${name(flag)} = 0, ${name(code)} = ${renamed}
    from (select ${stored}.ctid as place, exists (
        select from ${stored} other where ${allOf([...isSame, ...isLive(table)])}
      ) or row_number() over (partition by ${join(set.map((field) => valueOf(field)))}
        order by ${join(table.key.map((field) => sql`${name(field)} desc`))}) > 1 as is_taken
      from ${stored} where ${name(flag)} = 1 and ${where}) found
    where ${stored}.ctid = place and not (is_taken and ${isFixed})`)
}
