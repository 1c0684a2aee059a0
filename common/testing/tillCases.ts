/**
 * Hand-worked till bills, kept as compact tuples and unfolded into full objects that give a bill's
 * input beside the totals expected of it. The bills are grouped by the debtor's tax type, and that
 * key becomes each case's method, with the empty key turned into null. A line may leave out its
 * last three places: percent and rate then become 0, and the price counts as not holding its tax.
 * Quantity and price are both plain numbers, so the compiler won't notice when they are swapped.
 */
type Line = readonly [quantity: number, price: number, percent?: number, rate?: number, held?: 'held']

export interface TillCase {
  /**
   * Begins with the tax type, or "No tax", so that "a discount lowers the tax" under Exclude and
   * under Include stay apart.
   */
  name: string
  /** The debtor's tax type. */
  method: string | null
  lines: readonly {
    /**
     * Negative for a return, and a fraction for goods sold by weight: 0.335 at 3.00 is 1.005,
     * which counts as 1.01.
     */
    quantity: number
    price: number
    /**
     * Taken off this line before it is rounded to cents: 3 at 1.10 less 12.5 percent is 2.8875, so
     * 2.89.
     */
    percent: number
    rate: number
    /** The price holds its tax, whatever the debtor's tax type is. */
    isHeld: boolean
  }[]
  /**
   * An amount off the whole bill that lowers the tax too: under Exclude, 100 less 10.01 leaves
   * 89.99, and 6 percent of that is 5.40.
   */
  discount: number
  /**
   * The sub total has the lines' percentages taken off, but not the bill's discount. Rounding
   * brings the total to the nearest five cents. Tax is added only where prices don't hold it: 100
   * - 10.01 + 5.40 + 0.01 = 95.40 under Exclude, but 91.92 - 5 - 0.02 = 86.90 under Include, whose
   * 6.44 is already inside.
   */
  totals: { subTotal: number; discount: number; tax: number; rounding: number; total: number }
}

/**
 * The discount stands outside the figures because it is both input and expected total.
 */
type Row = [name: string, lines: Line[], discount: number, figures: [number, number, number, number]]

// biome-ignore format: a table
const byMethod: Record<string, Row[]> = {
  // Figures: sub total, tax, rounding, total.
  '': [
    ['a plain sale', [[1, 12.35]], 0, [12.35, 0, 0, 12.35]],
    ['three cents go up', [[1, 1.23]], 0, [1.23, 0, 0.02, 1.25]],
    ['their return pays out as much', [[-1, 1.23]], 0, [-1.23, 0, -0.02, -1.25]],
    ['one cent goes down', [[1, 1.21]], 0, [1.21, 0, -0.01, 1.2]],
    ['so does that of a return', [[-1, 1.21]], 0, [-1.21, 0, 0.01, -1.2]],
    ['eight cents reach the next ten', [[1, 9.98]], 0, [9.98, 0, 0.02, 10]],
    ['seven cents go down', [[1, 9.97]], 0, [9.97, 0, -0.02, 9.95]],
    ['ten percent off', [[3, 1.1, 10]], 0, [2.97, 0, -0.02, 2.95]],
    ['an eighth off', [[3, 1.1, 12.5]], 0, [2.89, 0, 0.01, 2.9]],
    ['an eighth off a return', [[-3, 1.1, 12.5]], 0, [-2.89, 0, -0.01, -2.9]],
    ['a weight that costs half a cent', [[0.335, 3]], 0, [1.01, 0, -0.01, 1]],
    ['half off that weight', [[0.335, 3, 50]], 0, [0.51, 0, -0.01, 0.5]],
    ['a gift beside a sale', [[1, 5, 100], [1, 2]], 0, [2, 0, 0, 2]],
    ['a rate that no method uses', [[1, 10, 0, 6]], 0, [10, 0, 0, 10]],
    ['more than a thousand', [[50, 24.69]], 0, [1234.5, 0, 0, 1234.5]],
    ['a price that holds its tax', [[1, 106, 0, 6, 'held']], 0, [106, 6, 0, 106]],
  ],
  Exemption: [
    ['a discount with odd cents', [[1, 10.6, 0, 6]], 0.58, [10.6, 0, -0.02, 10]],
    ['a price that would hold its tax', [[1, 106, 0, 6, 'held']], 0, [106, 0, 0, 106]],
  ],
  Exclude: [
    ['two lines', [[1, 10, 0, 6], [1, 5.05, 0, 6]], 0, [15.05, 0.9, 0, 15.95]],
    ['rounded after the tax', [[1, 10.5, 0, 6]], 0, [10.5, 0.63, 0.02, 11.15]],
    ['the same returned', [[-1, 10.5, 0, 6]], 0, [-10.5, -0.63, -0.02, -11.15]],
    ['a discount lowers the tax', [[1, 100, 0, 6]], 10.01, [100, 5.4, 0.01, 95.4]],
    ['each line is rounded', [[1, 0.25, 0, 6], [1, 0.25, 0, 6], [1, 0.25, 0, 6]], 0, [0.75, 0.06, -0.01, 0.8]],
    ['three rates', [[1, 10, 0, 5], [1, 10, 0, 10], [1, 10]], 0, [30, 1.5, 0, 31.5]],
    ['three rates, a third off', [[1, 10, 0, 5], [1, 10, 0, 10], [1, 10]], 10, [30, 1, 0, 21]],
    ['an exchange', [[2, 10, 0, 6], [-1, 5.25, 0, 10]], 0, [14.75, 0.67, -0.02, 15.4]],
    ['everything off', [[1, 10, 0, 6]], 10, [10, 0, 0, 0]],
    ['an exchange that leaves only tax', [[1, 10, 0, 10], [-1, 10]], 0, [0, 1, 0, 1]],
    ['a price that holds its tax', [[1, 106, 0, 6, 'held']], 0, [106, 6, 0, 106]],
    // A tenth off: 95.40 hold 5.40, and 9.00 bear 0.54 on top.
    ['tax in a price and on one', [[1, 106, 0, 6, 'held'], [1, 10, 0, 6]], 11.6, [116, 5.94, 0.01, 104.95]],
    // 7.6681 and 0.3669 are 8.03 together, though 7.67 and 0.37 each.
    ['the same, rounded once', [[1, 121.4, 0, 7, 'held'], [1, 4.7, 0, 8]], 4.35, [126.1, 8.03, -0.02, 122.1]],
  ],
  Include: [
    ['one line', [[1, 10.6, 0, 6]], 0, [10.6, 0.6, 0, 10.6]],
    ['a discount lowers the tax', [[1, 100, 0, 6]], 10, [100, 5.09, 0, 90]],
    ['rounded once', [[1, 0.25, 0, 6], [1, 0.25, 0, 6], [1, 0.25, 0, 6]], 0, [0.75, 0.04, 0, 0.75]],
    ['three rates', [[1, 10.5, 0, 5], [1, 11, 0, 10], [1, 3.33]], 0, [24.83, 1.5, 0.02, 24.85]],
    ['a return', [[-1, 21.23, 0, 6]], 0, [-21.23, -1.2, -0.02, -21.25]],
    ['both discounts', [[2, 57.45, 20, 8]], 5, [91.92, 6.44, -0.02, 86.9]],
    ['thirds that make half a cent', [[1, 0.02, 0, 20], [1, 0.02, 0, 20], [1, 0.05, 0, 20]], 0, [0.09, 0.02, 0.01, 0.1]],
  ],
}

/** Bills of the till, worked out by hand. */
export const tillCases: readonly TillCase[] = Object.entries(byMethod).flatMap(([method, rows]) =>
  rows.map(([name, lines, discount, [subTotal, tax, rounding, total]]) => ({
    name: `${method || 'No tax'}: ${name}`,
    method: method || null,
    lines: lines.map(([quantity, price, percent = 0, rate = 0, held]) => ({
      quantity,
      price,
      percent,
      rate,
      isHeld: held === 'held',
    })),
    discount,
    totals: { subTotal, discount, tax, rounding, total },
  })),
)
