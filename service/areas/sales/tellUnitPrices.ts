import type { Told } from '../../../common/actions/replies.ts'
import type { Call, Row } from '../../core/call.ts'
import { someOf } from '../../../common/rules/someOf.ts'
import { sql } from '../../database/sql.ts'
import { readSettings } from './readBasis.ts'

/**
 * A selling unit may have a price of its own, which the product's form doesn't show: whoever changes the price of a piece
 * hears what a carton still costs.
 */
export async function tellUnitPrices({ db }: Call, { prdt_no, prdt_unit, prdt_price }: Row): Promise<readonly Told[]> {
  if (!(await readSettings(db)).hasRepacking) return []
  const units = await db.rows<{ told: string }>(sql`
    select concat(repk_unit, ' ', to_char(repk_price, 'FM999,999,999,990.009999')) as told from repackmst
    where repk_product_no = ${prdt_no} and repk_unit <> ${prdt_unit} and repk_flag = 1 and repk_sys_delete_flag = 0
      and repk_price <> ${prdt_price}::numeric * repk_qty
    order by repk_sorting, repk_no`)
  return units.length ? [{ text: haveOwn, values: { units: someOf(units.map(({ told }) => told)).join(', ') } }] : []
}

const haveOwn = 'Selling units that keep their price: {{units}}.'
