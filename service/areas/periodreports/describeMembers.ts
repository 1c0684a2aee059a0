import type { Call, Row } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { nameApart } from '../../entities/namesakes.ts'
import { membersOf, type ReportInput } from './reportInput.ts'

/** Whom a report is about, as every row tells the next level, with the names of customer and product. */
export async function describeMembers({ db }: Call, input: ReportInput): Promise<Row> {
  const members = Object.fromEntries(membersOf(input).map(([column, key]) => [`hd_${column}`, key]))
  const { hd_customer } = members
  const { prdt_no } = input
  if (!hd_customer && !prdt_no) return members
  const texts = await db.row(sql`
    select (select ${nameApart('Debtor')} from debtormst where dbtr_no = ${hd_customer ?? null}) as dbtr,
      (select ${nameApart('Product')} from productmst where prdt_no = ${prdt_no ?? null}) as prdt`)
  return {
    ...members,
    ...(hd_customer !== undefined && { dbtr_no: hd_customer, dbtr: texts?.dbtr }),
    ...(prdt_no && { prdt_no, prdt: texts?.prdt }),
  }
}
