import { AppError } from '../../core/appError.ts'
import type { Db } from '../../database/database.ts'
import { name, sql } from '../../database/sql.ts'
import type { Sale } from './prepareSale.ts'

/**
 * Asks which of the customers' references that these sales bear are taken by others of their kind; the caller holds the
 * lock of the books. The answer is a function that claims the reference of one sale after the other, or refuses it.
 */
export async function claimReferences(db: Db, sales: readonly Sale[]): Promise<(sale: Sale) => AppError | undefined> {
  const found = await Promise.all(sales.filter(mustBeUnique).map((sale) => findOthers(db, sale)))
  const taken = new Set(found.flat().map(keyOf))
  return (sale) => {
    if (mustBeUnique(sale) && taken.has(keyOf(sale.header)))
      return new AppError(409, 'duplicate', 'Duplicate Your Refno. Record not saved.', ['hd_yourno'])
    taken.add(keyOf(sale.header))
    return undefined
  }
}

type Reference = Pick<Sale['header'], 'hd_doc' | 'hd_yourno'>

const keyOf = ({ hd_doc, hd_yourno }: Reference) => `${hd_doc} ${hd_yourno ?? ''}`

const mustBeUnique = ({ type, header }: Sale) => Boolean(type.bilctrl_unique_your_refno && header.hd_yourno?.trim())

/**
 * A cancelled document gives its reference free. A changed one that waits keeps that of the form that counts until then
 * too, for a denial brings it back.
 */
function findOthers(db: Db, { kind, header }: Sale): Promise<Reference[]> {
  const { header: table, headerAudit } = kind.document
  const isOther = sql`(hd_transno, hd_type2) <> (${header.hd_transno}, ${header.hd_type2})`
  return db.rows<Reference>(sql`
    select hd_doc, hd_yourno from ${name(table.table)}
    where ${kind.isOwn} and hd_active <> 9 and hd_yourno = ${header.hd_yourno} and ${isOther}
    union all
    select hd_doc, hd_yourno from ${name(headerAudit.table)}
    where hd_yourno = ${header.hd_yourno} and action = 'Before' and ${isOther} and id_no in (
      select hd_counted_id from ${name(table.table)} where ${kind.isOwn} and hd_active = 0)
    limit 1`)
}
