/*
 * Checks for each time zone that `localRecords` turns the shared standard records into those of
 * the zone's country: its currency at rate 1, the others converted to it, and its taxes on bills
 * and expenses.
 */
import { expect, test } from 'vitest'
import { countryAt } from '../../../common/rules/countryAt.ts'
import { currencySign } from '../../../common/rules/currencySign.ts'
import { localRecords } from './localRecords.ts'

test.each([
  ['Asia/Kuala_Lumpur', 'MY', 'RM', 'MYR', '4.2', '8', 'EP'],
  ['Asia/Bangkok', 'TH', '฿', 'THB', '32.3', '7', 'VI7'],
  ['Asia/Singapore', 'SG', 'S$', 'SGD', '1.29', '9', null],
  ['Asia/Brunei', 'BN', 'B$', 'BND', '1.29', '0', 'EP'],
  ['Asia/Shanghai', 'CN', 'RMB', 'CNY', '7.12', '13', null],
  ['Asia/Urumqi', 'CN', 'RMB', 'CNY', '7.12', '13', null],
  ['Asia/Makassar', 'ID', 'Rp', 'IDR', '15600', '11', null],
  ['Asia/Saigon', 'VN', 'VND', 'VND', '24700', '10', null],
  // No known country's.
  ['Europe/Berlin', 'MY', 'RM', 'MYR', '4.2', '8', 'EP'],
])(
  'A company at %s starts with the money and the tax of its country',
  (zone, country, sign, code, dollar, tax, expenseTax) => {
    const records = localRecords(zone, 'zh')
    // Rates are divided by that of the own currency and cut to three digits: for Makassar 4.2 /
    // 0.00027 is about 15556, which becomes 15600.
    const rates = Object.fromEntries(
      records.flatMap(({ Currency = [] }) => Currency).map(({ crcy_code, crcy_rate }) => [crcy_code, crcy_rate]),
    )
    const settings = records.flatMap(({ GlobalSetting = [] }) => GlobalSetting)
    const billTax = settings.find(({ glob_name }) => glob_name === 'INV_AR_BILL_TAX_DEFAULT')
    expect([countryAt(zone), currencySign(null, zone), rates[code], rates.USD, billTax?.glob_var_value]).toEqual([
      country,
      sign,
      '1',
      dollar,
      tax,
    ])
    const accounts = records.flatMap(({ Account = [] }) => Account)
    // A missing account would give undefined, which `toEqual` tells apart from the null of an
    // account whose tax was emptied.
    const taxOf = (wanted: string) => accounts.find(({ acct_code }) => acct_code === wanted)?.acct_input_tax
    // 970-000 stays at EP everywhere, as that code isn't in `suppliersTaxes`.
    expect([taxOf('910-000'), taxOf('970-000')]).toEqual([expenseTax, 'EP'])
    // A company that has moved since has its new country's money.
    expect(currencySign('TH', zone)).toBe('฿')
  },
)
