import { formatOf, type ReferenceCounter } from '../../../common/rules/generateCashBookRefNo.ts'
import { badRequest } from '../../core/appError.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { lockBooks } from './lockBooks.ts'

/** A type of documents with the form of its numbers. */
interface Series {
  type: string
  /** A text with {RUNNUM} and, in journals, parts of a date. */
  format: string
}

export interface NumberedType {
  bilctrl_name: string
  bilctrl_prefix: string | null
}

/** The series of a document type. */
export const seriesOfType = ({ bilctrl_name, bilctrl_prefix }: NumberedType): Series => ({
  type: `type ${bilctrl_name}`,
  format: `${bilctrl_prefix ?? ''}{RUNNUM}`,
})

/** The series of a journal. */
export const seriesOfJournal = (counter: ReferenceCounter): Series => ({
  type: `journal ${counter.sref_type2}`,
  format: formatOf(counter),
})

/** Whether a counter numbers debtors' invoices or credit notes. */
export const isOfDebtors = ({ sref_type1, sref_type2 }: ReferenceCounter): boolean =>
  sref_type1 === 'AR' && journals.includes(sref_type2)

const journals = ['INV', 'CDN']

/** Refuses numbers that another type of debtors' invoices or credit notes has already. `field` is to be changed. */
export async function demandOwnNumbers(db: Db, own: Series, field: string): Promise<void> {
  await lockBooks(db)
  const [types, counters] = await Promise.all([
    db.rows<NumberedType>(sql`select bilctrl_name, bilctrl_prefix from bill_control
      where bilctrl_doc = 'AR-BIL' and bilctrl_sys_delete_flag = 0`),
    db.rows<ReferenceCounter>(sql`select * from ref_no_stat where sref_sys_delete_flag = 0`),
  ])
  const others = [...types.map(seriesOfType), ...counters.filter(isOfDebtors).map(seriesOfJournal)]
  if (others.some(({ type, format }) => type !== own.type && mayMeet(format, own.format)))
    throw badRequest('Another type of invoices or credit notes has these numbers already.', [field])
}

/** Whether two formats can give the same numbers: "2026-" gives those of "{YYYY}-" for a year. */
function mayMeet(one: string, other: string): boolean {
  const [signs, others] = [one, other].map(signsOf) as [string[], string[]]
  const isDated = (sign: string, beside: string) => sign === anyDigit && /\d/.test(beside)
  return (
    signs.length === others.length &&
    signs.every((sign, at) => sign === others[at] || isDated(sign, others[at]!) || isDated(others[at]!, sign))
  )
}

/** Stands for each digit of a date. */
const anyDigit = '{}'

/** The signs before the running number, and after it. "IV0" with one digit less gives the numbers of "IV". */
const signsOf = (format: string): string[] =>
  (format.toLowerCase().match(/0*\{runnum\}|\{(yyyy|yy|mm|dd)\}|./gs) ?? []).flatMap((part) =>
    part.endsWith('{runnum}') ? '#' : part.length > 1 ? Array<string>(part.length - 2).fill(anyDigit) : part,
  )
