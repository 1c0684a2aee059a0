import type { Table } from '../../../common/dictionary/table.ts'
import { thaiTitles } from '../../../common/rules/makeAlike.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call, Row } from '../../core/call.ts'
import { calledOf, displayOf } from '../../database/schema.ts'
import { name, names, raw, sql } from '../../database/sql.ts'
import { allOf, isLive, orNumber } from '../../entities/conditions.ts'

/**
 * No order offers a customer who was stopped, or whose name was typed in another script: whoever stands in for a colleague
 * takes him for a new one. He would buy again, without his own prices, and what he owes or has paid in advance
 * would stand in another record; a supplier's bill could be paid from each. Two records can't be merged. One clerk writes
 * "ร้าน ป้าน้อย", the next one "ร้านป้าน้อย" or just "ป้าน้อย".
 */
export async function demandOther(call: Call, table: Table, added: Row): Promise<void> {
  if (!call.answers) return
  const [code, title] = displayOf(table) as [string, string]
  const key = table.key[0]!
  const phone = (added[`${table.prefix}off_tel`] as string | null) ?? ''
  const called = raw(`regexp_replace(replace(${calledOf(table)!}, ' ', ''), '${thaiTitles}', '')`)
  const isCalledSo = sql`${called} = (select ${called} from ${name(table.table)} where ${name(key)} = ${added[key]})`
  const known = await call.db.row(
    sql`select ${names([code, title])} from ${name(table.table)}
      where ${allOf([...isLive(table), orNumber(isCalledSo, table, phone)])} and ${name(key)} <> ${added[key]}
      order by ${name(key)} limit 1`,
  )
  const nameIn = (record: Row) => `${record[code] as string} : ${record[title] as string}`
  if (known) demandYes(call, 'isOther', isSomebodyElse, { known: nameIn(known), added: nameIn(added) })
}

const isSomebodyElse =
  '{{known}} has this name or phone number already. Is {{added}} somebody else? If not, answer "No" and use the former record. Where orders do not offer it, it was set inactive.'
