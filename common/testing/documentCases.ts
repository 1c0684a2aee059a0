/** A document worked out by hand. Screens, service and reports must all come to its figures. */
export interface DocumentCase {
  /**
   * Says which rule or edge the figures hold fast. No two cases share a name, so it is enough to
   * find a case by; keep it so when adding one.
   */
  name: string
  /** Percent of discount on the whole bill. */
  billDiscount?: number
  /** Percent of tax on the whole bill; without it lines bear their own taxes. */
  billTax?: number
  /**
   * Narrows the bill's tax to the lines that are taxable, so it has a meaning only beside
   * `billTax`. Of two lines of 50, one with `isTaxable: false`, a bill tax of 6 percent then comes
   * to 3 instead of 6, while the sub total still holds both.
   */
  isTaxableOnly?: boolean
  /**
   * Order matters: `amounts`, and `taxes` where given, follow the lines by position, and a line
   * that costs nothing still has its 0 there. The list may be empty; then all five totals are 0.
   * Position also decides who bears a shared cent: four taxes of 0.003 make 0.012, so 0.01 in all,
   * and the second line has it, because the running sum reaches 0.006 there and rounds up.
   */
  lines: readonly CaseLine[]
  /** Amount of each line after its discount. */
  amounts: readonly number[]
  /** Sub total, discount, tax, rounding, net total. */
  totals: readonly [number, number, number, number, number]
  /** Tax of each line; together they are the tax of all. Where it matters which line has the odd cent. */
  taxes?: readonly number[]
}

/**
 * With its optional fields left out, a line is paid for, open to the bill's discount and bears no
 * tax of its own. Its amount is rounded to the cent, halves up, before the lines are summed: 3 ×
 * 1.255 = 3.765 gives 3.77 and 7 × 0.125 = 0.875 gives 0.88, so the sub total is 4.65, where
 * unrounded amounts would make 4.64. A price below 0 makes a return.
 */
export interface CaseLine {
  /** Price of one selling unit. */
  price: number
  /**
   * Counts selling units, whatever their `size`: 2 cartons of 12 at 30 cost 60. A carton of 3 at
   * 10 must cost 10; going through a base price rounded to 3.33 would give 9.99. It may be 0,
   * which leaves an amount of 0.
   */
  quantity: number
  /** Base units in the selling unit; sold in base units when absent. */
  size?: number
  /**
   * Either form is taken off the whole line, not off each unit: 2 × 8.90 less an amount of 1.85 is
   * 15.95. With a percentage it is the remainder that is rounded: 5 percent off 12.50 leaves
   * 11.875, so 11.88, whereas a discount first rounded to 0.63 would leave 11.87. Here 100 percent
   * does make the line cost 0, unlike the same figure in `billDiscount`.
   */
  discount?: { percent: number } | { amount: number }
  /**
   * Makes the amount 0 though price and quantity stay filled in, and so leaves nothing to tax:
   * beside a free line of 2 × 20, the tax of 0.47 comes from the 7.77 alone.
   */
  isFree?: boolean
  /**
   * How the price relates to the tax, then the percentage. For 106 at 6, 'Include' finds 6 within
   * the price and lowers the sub total to 100, while 'Exclude' adds 6.36 to a sub total of 106.
   * 'Exemption' charges nothing even with a rate above 0. Under a bill tax an added line tax is
   * dropped, but a held one still leaves the sub total.
   */
  tax?: readonly ['Include' | 'Exclude' | 'Exemption', number]
  /**
   * When false, the line is left out of the bill's discount and its tax isn't lowered either: with
   * 10 percent off the bill, 100 at 6 percent bears 5.40, but a line of 50 kept out of it bears
   * the full 3.
   */
  isDiscountable?: boolean
  /**
   * A line with false here still takes its own share of the bill's discount. That share must not
   * lessen what the taxable lines bear: with 1000 untaxed and 100 off, the bill tax is 0, not 8
   * percent of −100.
   */
  isTaxable?: boolean
}

/**
 * In each case the total is sub total less discount plus tax plus rounding, so a changed figure
 * needs the others worked out again. A bill discount is what remains after rounding the rest: 5
 * percent off 47.50 leaves 45.125, so 45.13, and the discount is 2.37, not 2.38. At 100 percent it
 * counts as none, yet 99.99 percent off 25 leaves 0.0025 and so takes all. A bill tax counts on
 * prices with their held tax: 8 percent of 106 less 10.60 is 7.63.
 */
export const documentCases: readonly DocumentCase[] = [
  {
    name: 'two plain lines, rounded up',
    lines: [
      { price: 10, quantity: 1 },
      { price: 5.03, quantity: 1 },
    ],
    amounts: [10, 5.03],
    totals: [15.03, 0, 0, 0.02, 15.05],
  },
  {
    name: 'tax held in the price',
    lines: [{ price: 106, quantity: 1, tax: ['Include', 6] }],
    amounts: [106],
    totals: [100, 0, 6, 0, 106],
  },
  {
    name: 'tax added to the price, rounded down',
    lines: [{ price: 106, quantity: 1, tax: ['Exclude', 6] }],
    amounts: [106],
    totals: [106, 0, 6.36, -0.01, 112.35],
  },
  {
    name: 'ends in 8 cents',
    lines: [
      { price: 0.99, quantity: 2 },
      { price: 1.1, quantity: 1 },
    ],
    amounts: [1.98, 1.1],
    totals: [3.08, 0, 0, 0.02, 3.1],
  },
  {
    name: 'ends in 6 cents',
    lines: [
      { price: 0.52, quantity: 3 },
      { price: 2, quantity: 1 },
    ],
    amounts: [1.56, 2],
    totals: [3.56, 0, 0, -0.01, 3.55],
  },
  { name: 'ends in 5 cents', lines: [{ price: 1.35, quantity: 1 }], amounts: [1.35], totals: [1.35, 0, 0, 0, 1.35] },
  {
    name: 'ends in 1 and 2 cents',
    lines: [
      { price: 0.37, quantity: 3 },
      { price: 4, quantity: 1 },
    ],
    amounts: [1.11, 4],
    totals: [5.11, 0, 0, -0.01, 5.1],
  },
  { name: 'no lines', lines: [], amounts: [], totals: [0, 0, 0, 0, 0] },
  {
    name: 'quantity 0',
    lines: [
      { price: 12.5, quantity: 0 },
      { price: 3, quantity: 2 },
    ],
    amounts: [0, 6],
    totals: [6, 0, 0, 0, 6],
  },
  {
    name: 'only a free line',
    lines: [{ price: 20, quantity: 2, isFree: true }],
    amounts: [0],
    totals: [0, 0, 0, 0, 0],
  },
  {
    name: 'a free line beside a paid one',
    lines: [
      { price: 20, quantity: 2, isFree: true, tax: ['Exclude', 6] },
      { price: 7.77, quantity: 1, tax: ['Exclude', 6] },
    ],
    amounts: [0, 7.77],
    totals: [7.77, 0, 0.47, 0.01, 8.25],
  },
  {
    name: 'line discount in percent',
    lines: [{ price: 12.5, quantity: 3, discount: { percent: 10 } }],
    amounts: [33.75],
    totals: [33.75, 0, 0, 0, 33.75],
  },
  {
    name: 'line discount of half a cent',
    lines: [{ price: 12.5, quantity: 1, discount: { percent: 5 } }],
    amounts: [11.88],
    totals: [11.88, 0, 0, 0.02, 11.9],
  },
  {
    name: 'line discount as an amount',
    lines: [
      { price: 8.9, quantity: 2, discount: { amount: 1.85 } },
      { price: 1, quantity: 1 },
    ],
    amounts: [15.95, 1],
    totals: [16.95, 0, 0, 0, 16.95],
  },
  {
    name: 'line discount of everything',
    lines: [
      { price: 8.9, quantity: 2, discount: { percent: 100 } },
      { price: 4.44, quantity: 1 },
    ],
    amounts: [0, 4.44],
    totals: [4.44, 0, 0, 0.01, 4.45],
  },
  { name: 'a carton of 12', lines: [{ price: 30, quantity: 2, size: 12 }], amounts: [60], totals: [60, 0, 0, 0, 60] },
  {
    name: 'a carton of 3 whose price does not divide',
    lines: [{ price: 10, quantity: 1, size: 3, tax: ['Exclude', 8] }],
    amounts: [10],
    totals: [10, 0, 0.8, 0, 10.8],
  },
  {
    name: 'prices of three decimals',
    lines: [
      { price: 1.255, quantity: 3 },
      { price: 0.125, quantity: 7 },
    ],
    amounts: [3.77, 0.88],
    totals: [4.65, 0, 0, 0, 4.65],
  },
  {
    name: 'bill discount',
    billDiscount: 10,
    lines: [{ price: 100, quantity: 1 }],
    amounts: [100],
    totals: [100, 10, 0, 0, 90],
  },
  {
    name: 'bill discount of half a cent',
    billDiscount: 5,
    lines: [{ price: 47.5, quantity: 1 }],
    amounts: [47.5],
    totals: [47.5, 2.37, 0, 0.02, 45.15],
  },
  {
    name: 'bill discount leaves out a line',
    billDiscount: 10,
    lines: [
      { price: 80, quantity: 1 },
      { price: 20, quantity: 1, isDiscountable: false },
    ],
    amounts: [80, 20],
    totals: [100, 8, 0, 0, 92],
  },
  {
    name: 'bill discount with taxes added',
    billDiscount: 10,
    lines: [
      { price: 50, quantity: 2, tax: ['Exclude', 6] },
      { price: 12.35, quantity: 1, tax: ['Exclude', 8] },
    ],
    amounts: [100, 12.35],
    totals: [112.35, 11.23, 6.29, -0.01, 107.4],
    taxes: [5.4, 0.89],
  },
  {
    name: 'bill discount with tax held in the price',
    billDiscount: 7.5,
    lines: [{ price: 53, quantity: 2, tax: ['Include', 6] }],
    amounts: [106],
    totals: [100.45, 7.95, 5.55, 0, 98.05],
  },
  {
    name: 'bill discount lowers the tax of what it counts in',
    billDiscount: 10,
    lines: [
      { price: 100, quantity: 1, tax: ['Exclude', 6] },
      { price: 50, quantity: 1, tax: ['Exclude', 6], isDiscountable: false },
    ],
    amounts: [100, 50],
    totals: [150, 10, 8.4, 0, 148.4],
    taxes: [5.4, 3],
  },
  {
    // The taxes are 4.0159, 1.1717, 4.5482 and 4.1176: 13.85 together, a cent more when each or each kind is rounded.
    name: 'bill discount on some of the lines with included and with added tax',
    billDiscount: 10,
    lines: [
      { price: 78.83, quantity: 1, tax: ['Include', 6] },
      { price: 20.7, quantity: 1, tax: ['Include', 6], isDiscountable: false },
      { price: 63.17, quantity: 1, tax: ['Exclude', 8] },
      { price: 51.47, quantity: 1, tax: ['Exclude', 8], isDiscountable: false },
    ],
    amounts: [78.83, 20.7, 63.17, 51.47],
    totals: [208.99, 14.2, 13.85, 0.01, 208.65],
    taxes: [4.01, 1.17, 4.55, 4.12],
  },
  {
    name: 'bill discount and bill tax on a price that holds a tax',
    billDiscount: 10,
    billTax: 8,
    lines: [{ price: 106, quantity: 1, tax: ['Include', 6] }],
    amounts: [106],
    totals: [100.6, 10.6, 7.63, 0.02, 97.65],
    taxes: [0],
  },
  {
    name: 'taxes below a cent',
    lines: [
      { price: 0.05, quantity: 1, tax: ['Exclude', 6] },
      { price: 0.05, quantity: 1, tax: ['Exclude', 6] },
      { price: 0.05, quantity: 1, tax: ['Exclude', 6] },
      { price: 0.05, quantity: 1, tax: ['Exclude', 6] },
    ],
    amounts: [0.05, 0.05, 0.05, 0.05],
    totals: [0.2, 0, 0.01, -0.01, 0.2],
    taxes: [0, 0.01, 0, 0],
  },
  {
    name: 'bill discount of 100 percent is none',
    billDiscount: 100,
    lines: [{ price: 25, quantity: 1 }],
    amounts: [25],
    totals: [25, 0, 0, 0, 25],
  },
  {
    name: 'bill discount below 100 percent',
    billDiscount: 99.99,
    lines: [{ price: 25, quantity: 1 }],
    amounts: [25],
    totals: [25, 25, 0, 0, 0],
  },
  {
    name: 'bill discount on nothing discountable',
    billDiscount: 10,
    lines: [{ price: 25, quantity: 1, isDiscountable: false }],
    amounts: [25],
    totals: [25, 0, 0, 0, 25],
  },
  {
    name: 'bill tax',
    billDiscount: 10,
    billTax: 6,
    lines: [{ price: 100, quantity: 1 }],
    amounts: [100],
    totals: [100, 10, 5.4, 0, 95.4],
  },
  {
    name: 'bill tax on taxable lines only',
    billTax: 6,
    isTaxableOnly: true,
    lines: [
      { price: 50, quantity: 1 },
      { price: 50, quantity: 1, isTaxable: false },
    ],
    amounts: [50, 50],
    totals: [100, 0, 3, 0, 103],
  },
  {
    name: 'bill tax in place of line taxes',
    billTax: 8,
    lines: [
      { price: 33.33, quantity: 1, tax: ['Exclude', 6] },
      { price: 19.99, quantity: 2 },
    ],
    amounts: [33.33, 39.98],
    totals: [73.31, 0, 5.86, -0.02, 79.15],
  },
  {
    name: 'bill tax on lines with included and with added tax',
    billTax: 6,
    lines: [
      { price: 998.4, quantity: 1, tax: ['Exclude', 6] },
      { price: 8336.8, quantity: 1, tax: ['Include', 6] },
    ],
    amounts: [998.4, 8336.8],
    totals: [8863.31, 0, 560.11, -0.02, 9423.4],
  },
  {
    name: 'bill tax, bill discount, line discount, free line and cartons',
    billDiscount: 5,
    billTax: 8,
    isTaxableOnly: true,
    lines: [
      { price: 28, quantity: 3, size: 24, discount: { percent: 10 } },
      { price: 6.9, quantity: 4, isTaxable: false },
      { price: 15, quantity: 1, isFree: true },
      { price: 3.35, quantity: 7, isDiscountable: false },
    ],
    amounts: [75.6, 27.6, 0, 23.45],
    totals: [126.65, 5.16, 7.62, -0.01, 129.1],
  },
  {
    name: 'bill discount on untaxed goods leaves no bill tax below zero',
    billDiscount: 10,
    billTax: 8,
    isTaxableOnly: true,
    lines: [{ price: 1000, quantity: 1, isTaxable: false }],
    amounts: [1000],
    totals: [1000, 100, 0, 0, 900],
  },
  {
    // Of the 383.30 that count for the discount 354.55 are left, so of 133.30 it is 123.3016; with 10.01 that bears 10.665.
    name: 'bill tax on what its lines cost after their own shares of the discount',
    billDiscount: 7.5,
    billTax: 8,
    isTaxableOnly: true,
    lines: [
      { price: 99.97, quantity: 1 },
      { price: 33.33, quantity: 1 },
      { price: 250, quantity: 1, isTaxable: false },
      { price: 10.01, quantity: 1, isDiscountable: false },
    ],
    amounts: [99.97, 33.33, 250, 10.01],
    totals: [393.31, 28.75, 10.66, -0.02, 375.2],
  },
  {
    name: 'an exempt tax group in which a rate was left',
    lines: [
      { price: 100.03, quantity: 1, tax: ['Exemption', 6] },
      { price: 50, quantity: 1, tax: ['Exclude', 6] },
    ],
    amounts: [100.03, 50],
    totals: [150.03, 0, 3, 0.02, 153.05],
    taxes: [0, 3],
  },
  {
    name: 'mixed taxes on many small lines',
    lines: [
      { price: 0.35, quantity: 3, tax: ['Exclude', 6] },
      { price: 1.15, quantity: 1, tax: ['Include', 6] },
      { price: 2.05, quantity: 7, tax: ['Include', 10] },
      { price: 0.99, quantity: 5, tax: ['Exclude', 7] },
    ],
    amounts: [1.05, 1.15, 14.35, 4.95],
    totals: [20.13, 0, 1.78, -0.01, 21.9],
  },
  {
    name: 'a return that is larger than the sale',
    lines: [
      { price: 2, quantity: 1 },
      { price: -3.23, quantity: 1 },
    ],
    amounts: [2, -3.23],
    totals: [-1.23, 0, 0, 0.02, -1.21],
  },
]
