import type { Told } from '../../../common/actions/replies.ts'
import type { Call, Row } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import type { SavingRule } from '../../entities/rules.ts'

const taxOfGroup = (group: unknown) => sql`(select "grpinv_vattypeAR" from groupinvmst where grpinv_no = ${group})`

/** A product without a tax of its own bears that of its group: whoever moves it to another hears what that changes. */
export async function tellTaxOf({ db }: Call, after: Row, before: Row): Promise<readonly Told[]> {
  const isMoved = (['prdt_vat_group', 'prdt_group'] as const).some((field) => after[field] !== before[field])
  if (!isMoved || after.prdt_vat_group) return []
  const bears = await db.row<{ tax: string | null }>(sql`
    select vat_name1 as tax from (select ${taxOfGroup(after.prdt_group)} as no) now left join vatmst on vat_no = no
    where no is distinct from coalesce(${before.prdt_vat_group}::integer, ${taxOfGroup(before.prdt_group)})`)
  return bears ? tellTax(1, bears.tax) : []
}

/** The same of all that a group holds, once it has another tax or none. */
export const groupTaxRule: SavingRule = {
  async follow({ db }, after, before) {
    if (!after || !before || after.grpinv_vattypeAR === before.grpinv_vattypeAR) return
    const bear = await db.row<{ count: number; tax: string | null }>(sql`
      select count(*) as count, (select vat_name1 from vatmst where vat_no = ${after.grpinv_vattypeAR}) as tax
      from productmst where prdt_group = ${after.grpinv_no} and prdt_vat_group is null and prdt_sys_delete_flag = 0`)
    return bear?.count ? tellTax(bear.count, bear.tax) : []
  },
}

const tellTax = (count: number, tax: string | null): readonly Told[] => [
  tax ? { text: withTax, values: { count, tax } } : { text: withoutTax, values: { count } },
]

const withTax = 'Products that bear the tax "{{tax}}" from now on: {{count}}.'
const withoutTax = 'Products that bear no tax from now on: {{count}}.'
