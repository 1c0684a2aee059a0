import { sumQuantities } from '../../../common/rules/sumQuantities.ts'
import type { Db } from '../../database/database.ts'
import { name, raw, sql } from '../../database/sql.ts'
import type { ComposedLine } from './composeDocument.ts'
import { type DocumentKey, isHeaderOf, isLineOf } from './documentKey.ts'
import type { Delivered } from './followDeliveries.ts'
import { saleKindOf } from './saleKinds.ts'

/** The form in which a sale counts, or counted last. */
export interface CountedForm {
  hd_customer: number
  lines: Pick<ComposedLine, 'dt_prdcode' | 'dt_qty' | 'dt_vat_no' | 'dt_gross_vat_amount'>[]
  /** The change that a waiting one has waited with since, and its moment. */
  change: string | null
  since: string | null
}

const sold = raw('dt_transeqno, dt_prdcode, dt_qty, dt_vat_no, dt_gross_vat_amount')

/** Finds the last form of a sale that counted; nothing for one that never did. */
export function findCounted(db: Db, key: DocumentKey): Promise<CountedForm | undefined> {
  const { header, lines, headerAudit, lineAudit } = saleKindOf(key.hd_doc).document
  return db.row<CountedForm>(sql`
    with recursive forms as (
      select null::text as change, hd_match_id, hd_active, hd_customer from ${name(header.table)}
      where ${isHeaderOf(key)}
      union all
      select id_no, before.hd_match_id, before.hd_active, before.hd_customer
      from forms join ${name(headerAudit.table)} before on id_no = forms.hd_match_id and action = 'Before'
      where forms.hd_active <> 1)
    select change, hd_customer, (
        select hd_sys_last_mod_date from ${name(headerAudit.table)} where id_no = change and action = 'After' limit 1
      ) as since, (
        select coalesce(json_agg(sold order by dt_transeqno), '[]') from (
          select ${sold} from ${name(lineAudit.table)} where id_no = change and action = 'Before'
          union all
          select ${sold} from ${name(lines.table)} where change is null and ${isLineOf(key)}) sold) as lines
    from forms where hd_active = 1`)
}

/** Base units by product that a document's last form has sold to this debtor; undefined without such a form. */
export const soldTo = (debtor: number, form?: Pick<CountedForm, 'hd_customer' | 'lines'>): Delivered | undefined =>
  form && (form.hd_customer === debtor ? sumQuantities(form.lines) : new Map())
