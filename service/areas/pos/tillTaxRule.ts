import { sql } from '../../database/sql.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { isTillDebtor } from '../sales/tillMappings.ts'

/**
 * At a till, products without a tax group bear that of its store's debtor: whoever gives him one hears how many these
 * are, since goods that are free of tax may be among them.
 */
export const tillTaxRule: SavingRule = {
  async follow({ db }, after, before) {
    const own = after?.dbtr_vat_group
    if (!own || own === before?.dbtr_vat_group || !(await isTillDebtor(db, after.dbtr_no as number))) return
    const values = await db.row<{ tax: string; count: number }>(sql`
      select vat_name1 as tax, count(*) as count
      from vatmst cross join productmst left join groupinvmst on grpinv_no = prdt_group
      where vat_no = ${own} and vat_type <> 'Exemption' and vat_rate > 0 and prdt_vat_group is null
        and "grpinv_vattypeAR" is null and prdt_taxable is distinct from 0 and prdt_sys_delete_flag = 0
      group by vat_name1`)
    return values && [{ text: bearIt, values }]
  },
}

const bearIt =
  'Products without a tax group bear "{{tax}}" at the till from now on: {{count}}. Give those that are free of tax an exempt one.'
