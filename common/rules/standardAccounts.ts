/** Codes of the accounts that postings fall back on; every company has them. */
export const standardAccounts = {
  debtors: '300-000',
  bank: '310-000',
  cash: '320-000',
  inputTax: '350-000',
  creditors: '400-000',
  outputTax: '420-000',
  sales: '500-000',
  salesReturns: '510-000',
  rounding: '530-000',
  purchases: '600-000',
  purchaseReturns: '610-000',
} as const
