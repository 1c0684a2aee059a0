/** Settings that decide how documents are priced and totalled, each by group, number and parent. */
const places = {
  repacking: [100, 70, 90000000],
  sourceFrom: [100, 141, 90000100],
  billTaxPercent: [5000, 5, 90000200],
  minimumPrice: [5000, 65, 90000200],
  taxableOnly: [5000, 282, 90000200],
  categoryPrices: [5000, 324, 90000200],
  billDiscount: [5000, 397, 90000200],
  billTax: [5000, 401, 90000200],
  serverChecks: [20000, 20006, 90000000],
  creditLimit: [20000, 20007, 90000000],
} as const

export interface DocumentSettings {
  /** Products are sold in units that hold several of their base unit. */
  hasRepacking: boolean
  /** The price of a debtor's category holds for such a unit too, not only for the base unit. */
  hasCategoryPrices: boolean
  /** Stock, last prices and lowest prices are checked. */
  hasServerChecks: boolean
  /** Credit limits are checked. Companies that have not decided on it do so with the other checks. */
  hasCreditLimit: boolean
  /** No line may be sold below the product's lowest price. */
  hasMinimumPrice: boolean
  hasBillDiscount: boolean
  /** Percent of the tax on the whole bill; null while every line bears its own tax. */
  billTax: number | null
  /** The tax on the whole bill leaves out products that are not taxable. */
  isTaxableOnly: boolean
  /** The total is not rounded to 5 cents; only purchases are exact. */
  isExact?: boolean
  /** Where a document's source comes from: "None" its type, "DBCR" the debtor. */
  sourceFrom: string
}

export interface SettingRow {
  glob_grp_id: number
  glob_no: number
  glob_parent: number
  glob_var_value?: string | null
}

/** Reads the settings out of the rows of GlobalSetting; what is missing counts as off. */
export function readDocumentSettings(rows: readonly SettingRow[]): DocumentSettings {
  const text = ([group, no, parent]: readonly [number, number, number]) =>
    rows.find((row) => row.glob_grp_id === group && row.glob_no === no && row.glob_parent === parent)?.glob_var_value ??
    ''
  const whole = (place: readonly [number, number, number]) => Number.parseInt(text(place), 10) || 0
  const hasServerChecks = whole(places.serverChecks) === 1
  const minimum = whole(places.minimumPrice)
  return {
    hasRepacking: whole(places.repacking) === 1,
    hasCategoryPrices: whole(places.categoryPrices) === 1,
    hasServerChecks,
    hasCreditLimit: text(places.creditLimit) ? whole(places.creditLimit) === 1 : hasServerChecks,
    hasMinimumPrice: minimum === 1 || minimum === 2,
    hasBillDiscount: whole(places.billDiscount) === 1,
    billTax: whole(places.billTax) === 1 ? whole(places.billTaxPercent) : null,
    isTaxableOnly: whole(places.taxableOnly) === 1,
    sourceFrom: text(places.sourceFrom) || 'None',
  }
}
