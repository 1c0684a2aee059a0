import { type Amount, exact } from './decimal.ts'

/** A unit in which a product is sold besides its base unit. */
export interface SellingUnit {
  repk_no?: number
  repk_product_no: number
  repk_unit: string
  /** Base units in one of these. */
  repk_qty: number
  /** Price of one of these. */
  repk_price: number
  repk_recommend_price?: number | null
  repk_userdefine1?: string | null
}

/** The unit that a line was sold in. */
export interface ChosenUnit {
  remark: string
  product: number
  unit: string
  /** Base units in one of these. */
  size: number
  quantity: number
  /** Amount before the line's discount. */
  gross: number
}

/** All selling units of a product as a line stores them. */
export const writeUnits = (units: readonly SellingUnit[]): string =>
  units
    .map((unit) => {
      const fields = [
        clean(unit.repk_userdefine1),
        unit.repk_product_no,
        clean(unit.repk_unit),
        places(unit.repk_qty, 6),
        atLeast(4, unit.repk_price),
        places(unit.repk_recommend_price, 4),
      ]
      return `${fields.join('|')}|~`
    })
    .join('')

export const readUnits = (text: string | null | undefined): SellingUnit[] =>
  (text ?? '')
    .split('|~')
    .slice(0, -1)
    .map((group) => {
      const [remark = '', product, unit = '', size, price, recommended] = group.split('|')
      return {
        repk_userdefine1: remark,
        repk_product_no: Number(product),
        repk_unit: unit,
        repk_qty: Number(size),
        repk_price: Number(price),
        repk_recommend_price: Number(recommended),
      }
    })

/** The chosen unit as a line stores it, with its quantity and amount. */
export const writeChosenUnit = ({ remark, product, unit, size, quantity, gross }: ChosenUnit): string =>
  `${[clean(remark), product, clean(unit), atLeast(3, size), atLeast(3, quantity), places(gross, 4), places(gross, 4)].join('|')}|~`

/** Undefined when the line was sold in the product's base unit, or the text can't be read. */
export function readChosenUnit(text: string | null | undefined): ChosenUnit | undefined {
  const [remark = '', product, unit, size, quantity, gross] = (text ?? '').split('|')
  const numbers = [product, size, quantity, gross].map(Number)
  if (!unit || numbers.some((number) => !Number.isFinite(number)) || !(numbers[1]! > 0)) return undefined
  return { remark, product: numbers[0]!, unit, size: numbers[1]!, quantity: numbers[2]!, gross: numbers[3]! }
}

const places = (value: Amount, count: number) => exact(value).toFixed(count)

/** So many decimals, and more where it has them: a foot is 0.3048 metres. */
const atLeast = (count: number, value: Amount) => places(value, 6).replace(new RegExp(`0{1,${6 - count}}$`), '')

/** The signs that part the fields can't stand in them. */
const clean = (text: string | null | undefined) => (text ?? '').replace(/[|~]/g, ' ')
