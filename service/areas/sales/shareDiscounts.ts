import { name, raw, type Sql, sql } from '../../database/sql.ts'
import type { DocumentKind } from './documentKinds.ts'

const bill = 'partition by hd_transno, hd_type1, hd_type2'
const counted = 'case when dt_discountable = 0 then 0 else dt_amount end'
const upTo = (amount: string) => `round(hd_discount * (${amount}) / nullif(sum(${counted}) over (${bill}), 0), 2)`
const before = `sum(${counted}) over (${bill} order by dt_transeqno)`

/**
 * A line's part of its bill's discount, where lines are joined to their headers; empty if there is none. The discount is
 * shared by amounts, and each line gets what the sum up to it has grown by, so that no cent is left.
 */
export const shareOfDiscount: Sql = raw(`nullif(${upTo(before)} - ${upTo(`${before} - ${counted}`)}, 0)`)

/** Shares the discounts of stored bills, as older versions didn't. `isThese` is about their headers. */
export const shareDiscounts = ({ header, lines }: DocumentKind, isThese: Sql): Sql => sql`
  update ${name(lines.table)} line set dt_bill_discount = share
  from (
    select dt_transno, dt_type1, dt_type2, dt_transeqno, ${shareOfDiscount} as share
    from ${name(header.table)} join ${name(lines.table)}
      on (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2)
    where hd_discount <> 0 and ${isThese}) shared
  where (line.dt_transno, line.dt_type1, line.dt_type2, line.dt_transeqno)
      = (shared.dt_transno, shared.dt_type1, shared.dt_type2, shared.dt_transeqno)
    and line.dt_bill_discount is distinct from share`
