import type { Row } from '../core/call.ts'
import { rowsOf } from '../entities/rowsOf.ts'
import type { Records } from '../entities/storeRecords.ts'
import type { Business } from './sales/merchant.ts'
import { repackRecords } from './masterdata/products.ts'

/** What tells one demo company from the other. */
export interface Profile {
  name: string
  /** Fields of the company's own record. */
  own: Row
  /** Settings of the documents, by name. */
  settings: Readonly<Record<string, string>>
  /** Its stores and tills, and what else it alone has. */
  records: readonly Records[]
  /** Code of the cash customer's tax group; none when absent. */
  tillTax?: string
  /** It has a report server of its own, for graphs and the pictures of messages. */
  hasReportServer?: boolean
  business: Business
}

const storeFields = 'st_code st_name1 st_address1 st_address2 st_tel'

/** Bills of each store's tills go to the cash customer and the bank. */
const mappings = (stores: readonly Row[]): Records => ({
  Store: stores,
  MappingValue: stores.map(({ st_code }) => ({
    mv_source_key1: st_code,
    mv_target_key1: '300-C000',
    mv_target_key2: '310-001',
  })),
})

export const profiles: readonly Profile[] = [
  {
    name: 'Kestrova Trading',
    own: {
      comp_name2: 'Wholesale of groceries',
      comp_regno: '201201005550 (555012-T)',
      comp_address: '5 Jalan Teratai 2',
      comp_address2: '50450 Kuala Lumpur',
      comp_tel: '03-5550 0100',
      comp_fax: '03-5550 0199',
      comp_email: 'trading@kestrova.example',
      comp_gst_no: 'W10-5550-32000011',
    },
    settings: {
      allow_connect_kv_api: '1',
      credit_limit: '',
      repacking: '1',
      bill_discount: '1',
      product_minimum_price: '1',
      dbtr_price_category: '1',
      INV_CUS_BIL_ORD_BILL_TAX: '0',
    },
    records: [
      mappings(
        rowsOf(storeFields, [
          ['KLG', 'Klang Warehouse', '88 Jalan Pelabuhan Lama', '41000 Klang', '03-5550 0110'],
          ['PNG', 'Penang Depot', '30 Lorong Jelutong 6', '11600 Jelutong', '04-5550 0110'],
          ['JHR', 'Johor Depot', '17 Jalan Industri Temenggung', '80000 Johor Bahru', '07-5550 0110'],
          ['HDY', 'Hat Yai Depot', '140 Soi Khlong Rian', '90110 Hat Yai', '074-555-0110'],
        ]),
      ),
      // No browser has a till here yet, so that the first one can be registered.
      {
        PosCashRegmst: [
          { cr_no: 1, cr_store: 'KLG', cr_code: '1', cr_desc: 'Warehouse Counter', cr_userdefine1: 'KLG-TABLET-1' },
        ],
      },
      repackRecords,
    ],
    business: {
      orders: 5,
      tillBills: 0,
      week: [0, 1.1, 1, 1, 1.05, 1.15, 0.4],
      opens: 8,
      hours: [2, 5, 6, 5, 2, 3, 5, 5, 4, 2],
    },
  },
  {
    name: 'Kestrova Retail',
    own: {
      comp_name2: 'Neighbourhood groceries',
      comp_regno: '201501005551 (555113-K)',
      comp_address: '21 Jalan Seroja',
      comp_address2: '46000 Petaling Jaya',
      comp_tel: '03-5550 0200',
      comp_fax: '03-5550 0299',
      comp_email: 'retail@kestrova.example',
      comp_gst_no: 'W10-5551-32000022',
    },
    settings: {
      allow_connect_kv_api: '0',
      credit_limit: '',
      repacking: '0',
      bill_discount: '0',
      product_minimum_price: '0',
      INV_CUS_BIL_ORD_BILL_TAX: '1',
    },
    records: [
      mappings(
        rowsOf(storeFields, [
          ['SRJ', 'Jalan Seroja Outlet', '21 Jalan Seroja', '46000 Petaling Jaya', '03-5550 0210'],
          ['PNG', 'Penang Outlet', '9 Lebuh Merbok', '10200 George Town', '04-5550 0210'],
          ['MLK', 'Melaka Outlet', '3 Jalan Rumbia', '75000 Melaka', '06-5550 0210'],
        ]),
      ),
      {
        PosCashRegmst: rowsOf('cr_no cr_store cr_code cr_desc cr_userdefine1', [
          // Every browser sells as this one until it has its own.
          [1, 'SRJ', '1', 'Front Counter', 'NOT_MOBILE'],
          [2, 'SRJ', '2', 'Express Counter', 'SRJ-TABLET-2'],
          [3, 'PNG', '3', 'Front Counter', 'PNG-TABLET-1'],
          [4, 'MLK', '4', 'Front Counter', 'MLK-TABLET-1'],
        ]),
      },
    ],
    tillTax: 'SI8',
    hasReportServer: true,
    business: {
      orders: 0.5,
      tillBills: 3.5,
      week: [1.3, 0.9, 0.9, 0.9, 1, 1.1, 1.4],
      opens: 9,
      hours: [2, 3, 4, 6, 6, 4, 3, 4, 6, 7, 6, 4, 2],
    },
  },
]
