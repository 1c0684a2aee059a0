import { AppError } from '../../core/appError.ts'
import type { Db } from '../../database/database.ts'
import { name, sql } from '../../database/sql.ts'
import type { Sale } from './prepareSale.ts'

/**
 * Asks which of the customers' references that these sales bear are taken by others of their kind; the caller holds the
 * lock of the books. The answer is a function that claims the reference of one sale after the other, or refuses it.
 */
export async function takenReferences(db: Db, sales: readonly Sale[]): Promise<(sale: Sale) => AppError | undefined> {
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
 * A cancelled document gives its reference free. A changed one that waits keeps that of its last form that counted too,
 * for a denial brings it back.
 */
function findOthers(db: Db, { kind, header }: Sale): Promise<Reference[]> {
  const stored = name(kind.document.header.table)
  return db.rows<Reference>(sql`
    with recursive forms as (
      select hd_transno, hd_type2, hd_yourno, hd_active, hd_match_id from ${stored}
        where ${kind.isOwn} and hd_active = 0
      union all
      select forms.hd_transno, forms.hd_type2, image.hd_yourno, image.hd_active, image.hd_match_id
        from forms join ${name(kind.document.headerAudit.table)} image on id_no = forms.hd_match_id
        where forms.hd_active = 0 and action = 'Before')
    select ${header.hd_doc}::text as hd_doc, hd_yourno from (
      select hd_transno, hd_type2, hd_yourno from ${stored} where ${kind.isOwn} and hd_active <> 9
      union all
      select hd_transno, hd_type2, hd_yourno from forms where hd_active = 1) others
    where hd_yourno = ${header.hd_yourno} and (hd_transno, hd_type2) <> (${header.hd_transno}, ${header.hd_type2})
    limit 1`)
}
