import { sumQuantities } from '../../../common/rules/sumQuantities.ts'
import { raw } from '../../database/sql.ts'

/** A product by its number, or below 0 its free pieces: these are goods of their own. */
export type Goods = number

/** Base units by goods. */
export type Quantities = ReadonlyMap<Goods, number>

/** A line of a sales document or, on the side "AP", of a supplier's, where nothing counts as free. */
interface Line {
  dt_prdcode: number | null
  dt_qty: number
  dt_amount?: number
}

export const goodsOf = (side: string, { dt_prdcode, dt_amount }: Omit<Line, 'dt_qty'>): Goods =>
  side === 'AR' && dt_amount === 0 ? -(dt_prdcode ?? 0) : (dt_prdcode ?? 0)

/** The same of a stored line. */
export const storedGoods = raw(`case when dt_type1 = 'AR' and dt_amount = 0 then -dt_prdcode else dt_prdcode end`)

export const sumGoods = (side: string, lines: readonly Line[]): Map<Goods, number> =>
  sumQuantities(lines.map((line) => ({ dt_prdcode: goodsOf(side, line), dt_qty: line.dt_qty })))
