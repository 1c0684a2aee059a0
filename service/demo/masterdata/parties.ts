/*
 * Assembles customers, suppliers and the lists that their records choose from. The short lines of
 * debtors and creditors pass through `complete`, which finds the address by party code and then
 * the town by post code, and derives country, currency and contact details from these. The cash
 * customer skips that step and goes first among the debtors. Dates are counted from the `today`
 * handed to `partyRecords`.
 */
import type { Row } from '../../core/call.ts'
import { rowsOf } from '../../entities/rowsOf.ts'
import type { Records } from '../../entities/storeRecords.ts'
import { addDays } from '../../../common/rules/businessDays.ts'
import { addresses, creditors, debtors } from './partyLists.ts'

/**
 * Salesmen, the cash customer and the delivery addresses name these codes. An area code need not
 * equal its state: KV lies in SGR.
 */
const areas = rowsOf('area_code area_name1 area_state', [
  ['KV', 'Klang Valley', 'SGR'],
  ['JHR', 'Johor', 'JHR'],
  ['KDH', 'Kedah', 'KDH'],
  ['KTN', 'Kelantan', 'KTN'],
  ['MLK', 'Melaka', 'MLK'],
  ['PHG', 'Pahang', 'PHG'],
  ['PNG', 'Penang', 'PNG'],
  ['PRK', 'Perak', 'PRK'],
  ['CMI', 'Chiang Mai', 'CMI'],
  ['SKA', 'Songkhla', 'SKA'],
])

/**
 * `complete` looks towns up here by exact text, so leading zeros as in 05000 matter, and every
 * post code used in `addresses` needs a row. `post_state` also decides the country: SKA and CMI
 * make a party Thai, with THB as its currency.
 */
const postCodes = rowsOf('post_code post_name1 post_state', [
  ['05000', 'Alor Setar', 'KDH'],
  ['07000', 'Langkawi', 'KDH'],
  ['10200', 'George Town', 'PNG'],
  ['11600', 'Jelutong', 'PNG'],
  ['15000', 'Kota Bharu', 'KTN'],
  ['25000', 'Kuantan', 'PHG'],
  ['32200', 'Lumut', 'PRK'],
  ['40000', 'Shah Alam', 'SGR'],
  ['41000', 'Klang', 'SGR'],
  ['46000', 'Petaling Jaya', 'SGR'],
  ['50450', 'Kuala Lumpur', 'KUL'],
  ['75000', 'Melaka', 'MLK'],
  ['80000', 'Johor Bahru', 'JHR'],
  ['50200', 'Chiang Mai', 'CMI'],
  ['90110', 'Hat Yai', 'SKA'],
])

/**
 * Suppliers take these in turn by their position: the first gets OUT, the fifth FAIR and the sixth
 * OUT again. A new source therefore changes those of many suppliers.
 */
const sources = rowsOf('srce_code srce_name1', [
  ['OUT', 'Outlet'],
  ['VAN', 'Van Sales'],
  ['TEL', 'Telephone'],
  ['WEB', 'Web Shop'],
  ['FAIR', 'Trade Fair'],
])

/**
 * `slmn_area` holds a code from `areas`, and the cash customer refers to S01. The codes are
 * separate from the `emp_code` of employees.
 */
const salesmen = rowsOf('slmn_code slmn_name1 slmn_area slmn_commission_group', [
  ['S01', 'Nurul', 'KV', 'STD'],
  ['S02', 'Kah Hoe', 'PNG', 'STD'],
  ['S03', 'Wei Jian', 'KV', 'KEY'],
  ['S04', 'Ravi', 'JHR', 'STD'],
  ['S05', 'Ploy', 'SKA', 'KEY'],
  ['S06', 'Hafiz', 'KTN', 'STD'],
])

/** Address, contact and accounts of a party, worked out from the little that its line tells. */
function complete(prefix: 'dbtr_' | 'crdt_', rows: readonly Row[], account: string, today: string): Row[] {
  // Each party's code must have an entry in `addresses`, and its post code one in `postCodes`. The
  // `!` only quiets the compiler, so a gap in either ends in a TypeError at run time.
  return rows.map((row, place) => {
    const [street, postCode] = addresses[String(row[`${prefix}code`])]!
    const town = postCodes.find(({ post_code }) => post_code === postCode)!
    const isThai = town.post_state === 'SKA' || town.post_state === 'CMI'
    // Keeps the first two runs of the letters a to z: "Baan Dok Mok Kitchen" would give `baandok`.
    // Digits, spaces and accented letters all act as separators.
    const site = String(row[`${prefix}name1`])
      .toLowerCase()
      .split(/[^a-z]+/)
      .slice(0, 2)
      .join('')
    // Whatever depends on `place` varies by position alone. The first party pays by cheque, has a
    // registration number ending in 5501 and dates from 700 days ago; the second pays by transfer,
    // ends in 5502 and dates from 797 days ago. Every third party pays by cheque, and the count
    // starts afresh for the creditors.
    const values = {
      address1: street,
      address2: `${postCode} ${String(town.post_name1)}`,
      postcode_no: postCode,
      state_no: town.post_state,
      country_no: isThai ? 'TH' : 'MY',
      currency: isThai ? 'THB' : 'MYR',
      contact_person: 'Accounts desk',
      co_reg_no: `${isThai ? '0905' : '2012'}0100${5501 + place}`,
      email: `accounts@${site}.example`,
      website: `www.${site}.example`,
      acno: account,
      payment_mode_no: place % 3 ? 'TRANSFER' : 'CHEQUE',
      vendor_since: addDays(today, -700 - 97 * place),
      date_of_status_verified: addDays(today, -20 - 11 * place),
    }
    // The prefix turns `address1` into `dbtr_address1` or `crdt_address1`, so one list of values
    // serves both tables. Derived values come last and would replace a field of the same name in
    // the row.
    return { ...row, ...Object.fromEntries(Object.entries(values).map(([name, value]) => [prefix + name, value])) }
  })
}

/** Whom the till's bills are written to. */
const cashCustomer: Row = {
  dbtr_code: '300-C000',
  dbtr_name1: 'Cash Sales',
  dbtr_area_no: 'KV',
  dbtr_term: 'COD',
  dbtr_limit: 0,
  dbtr_salesman_no: 'S01',
  dbtr_currency: 'MYR',
  dbtr_acno: '300-000',
  dbtr_source: 'OUT',
}

/**
 * A customer may have several addresses, told apart by `dlto_code`, as 300-G002 has ROAST and
 * CAFE. Post code and town are plain text here and aren't looked up in `postCodes`.
 */
const deliveryAddresses = rowsOf(
  'dlto_debtor_no dlto_code dlto_name1 dlto_del1 dlto_del2 dlto_area_no dlto_attention dlto_off_tel',
  [
    ['300-A001', 'SHOP', 'Akar Wangi Shop', '12 Jalan Kemboja 4', '41000 Klang', 'KV', 'Puan Salmah', '03-5550 0118'],
    [
      '300-A001',
      'STORE',
      'Akar Wangi Back Store',
      '2 Lorong Kemboja',
      '41000 Klang',
      'KV',
      'Encik Rosli',
      '03-5550 0119',
    ],
    [
      '300-B002',
      'KITCHEN',
      'Baan Dok Mok Kitchen',
      '55/4 Soi Dok Mok 3',
      '90110 Hat Yai',
      'SKA',
      'Khun Malee',
      '074-555-0122',
    ],
    [
      '300-G002',
      'ROAST',
      'Gaharu Lane Roastery',
      '18 Gaharu Lane',
      '10200 George Town',
      'PNG',
      'Mr Khoo',
      '04-5550 0122',
    ],
    ['300-G002', 'CAFE', 'Gaharu Lane Café', '2 Lebuh Kopi', '10200 George Town', 'PNG', 'Ms Lee', '04-5550 0123'],
    [
      '300-K002',
      'COOP',
      'Kampung Sireh Cooperative Hall',
      'Lot 21 Kampung Sireh',
      '15000 Kota Bharu',
      'KTN',
      'Tuan Haji Daud',
      '09-5550 0108',
    ],
    [
      '300-S009',
      'DC',
      'Selasih Distribution Centre',
      '100 Persiaran Selasih',
      '41000 Klang',
      'KV',
      'Mr Balan',
      '03-5550 0195',
    ],
    [
      '300-S009',
      'NORTH',
      'Selasih Mart North',
      '5 Jalan Selasih Utara',
      '05000 Alor Setar',
      'KDH',
      'Ms Tan',
      '04-5550 0196',
    ],
    ['300-T010', 'SHOP', 'Tembusu Showroom', '92 Jalan Tembusu', '80000 Johor Bahru', 'JHR', 'Mr Goh', '07-5550 0184'],
  ],
)

/** Prices agreed with single customers for a season. */
const agreedPrices = (today: string) =>
  rowsOf('pre_debtor_no pre_product_no pre_price', [
    ['300-G002', 'BEV-0003', '18.50'],
    ['300-G002', 'MLK-0006', '5.90'],
    ['300-M006', 'RCE-0005', '29.90'],
    ['300-S009', 'CAN-0001', '6.20'],
  ]).map((row) => ({ ...row, pre_start_date: addDays(today, -60), pre_end_date: addDays(today, 120) }))

/** Customers and suppliers with what their records choose from. Products must be stored already. */
export const partyRecords = (today: string, tillTax?: string): Records => ({
  Area: areas,
  PostCode: postCodes,
  Source: sources,
  SalesMan: salesmen,
  Debtor: [{ ...cashCustomer, dbtr_vat_group: tillTax ?? null }, ...complete('dbtr_', debtors, '300-000', today)],
  Creditor: complete('crdt_', creditors, '400-000', today).map((row, place) => ({
    ...row,
    crdt_source: sources[place % sources.length]!.srce_code,
  })),
  DeliveryAddress: deliveryAddresses,
  CustPreplanmst: agreedPrices(today),
})
