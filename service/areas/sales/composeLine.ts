import { exact, toCents, toPlaces, zero } from '../../../common/rules/decimal.ts'
import { valueLine } from '../../../common/rules/documentLine.ts'
import { basePriceOf, taxOf } from '../../../common/rules/makeLine.ts'
import { readChosenUnit, writeChosenUnit } from '../../../common/rules/sellingUnits.ts'
import { badRequest } from '../../core/appError.ts'
import type { Basis } from './readBasis.ts'
import type { SentRow } from './sentDocument.ts'

/**
 * One line with what is its own; storing adds what it has from its document. Quantity and price count base units,
 * whatever unit it was sold in.
 */
export function composeLine(
  row: SentRow,
  index: number,
  { type, party, products }: Pick<Basis, 'type' | 'products'> & Partial<Pick<Basis, 'party'>>,
) {
  const product = products.get(row.dt_prdcode)
  const chosen = product && readChosenUnit(row.dt_repk_text)
  const quantity = chosen ? exact(chosen.size).times(exact(chosen.quantity)) : exact(row.dt_qty)
  const isFree = row.foc === 1
  const { price: worth, dt_price_net, dt_percent } = isFree ? free : amountsOf(row, toPlaces(quantity, 6))
  const amount = toCents(exact(worth))
  const discount = toCents(exact(dt_price_net))
  const gross = amount.minus(discount)
  if (discount.gt(0)) throw badRequest('Discount Amount should larger than 0', ['dt_price_net'])
  if (discount.lt(0) && amount.lt(0)) throw badRequest('Discount amount larger than the price', ['dt_price_net'])

  const typed = exact(row.dt_price)
  // The price that was typed, where it makes up the amount; a price for one piece of a carton may have no end.
  const isTyped = quantity.eq(0) || toCents(typed.times(quantity)).eq(gross)
  const price = isFree ? zero : isTyped ? typed : gross.div(quantity)
  const tax = product ? taxOf(product) : { vat_no: null, vat_type: null, vat_rate: 0 }
  const name = row.dt_desc || product?.prdt_name1 || null
  const count = toPlaces(quantity, 6)
  return {
    dt_transno: 0,
    dt_type2: type.bilctrl_name,
    dt_transeqno: index + 1,
    dt_prdcode: product?.prdt_no ?? null,
    dt_desc: name,
    dt_unit: row.dt_unit || chosen?.unit || product?.prdt_unit || null,
    dt_sorting: (type.bilctrl_entry_sort_by_field ?? 'code') === 'code' ? (product?.prdt_code ?? '0') : name,
    dt_qty: count,
    dt_backorder: count,
    dt_price: toPlaces(price, 10),
    dt_rec_price: product ? basePriceOf(product, party ?? {}).price : 0,
    dt_promotion: row.promotion ?? 0,
    dt_percent,
    dt_price_net: toPlaces(discount, 2),
    dt_amount: toPlaces(amount, 2),
    dt_vat_no: tax.vat_no,
    dt_pvat_type: tax.vat_type,
    dt_pvat_percent: tax.vat_rate,
    dt_discountable: product?.prdt_discountable ?? 1,
    dt_taxable: product?.prdt_taxable ?? 0,
    dt_repk_format: row.dt_repk_format || null,
    dt_repk_text: chosen ? writeChosenUnit({ ...chosen, gross: toPlaces(gross, 2) }) : null,
    dt_userdefine1: row.dt_userdefine1 ?? null,
    dt_match_id: row.dt_match_id ?? null,
  }
}

const free = { price: 0, dt_price_net: 0, dt_percent: 0 }

/** What a line costs as it was sent. Goods without a price would be given away. */
function amountsOf({ dt_prdcode, dt_price, promotion_price, ...row }: SentRow, qty: number): typeof free {
  const [dt_price_net, dt_percent] = [row.dt_price_net ?? 0, row.dt_percent ?? 0]
  if (typeof promotion_price === 'number') return { price: promotion_price, dt_price_net, dt_percent }
  if (typeof dt_price !== 'number' && dt_prdcode && qty)
    throw badRequest('Product price should not be empty', ['dt_price'])
  return valueLine({ foc: false, qty, unit_price: dt_price ?? 0, dt_price_net, dt_percent })
}
