import type { Row } from '../../../core/call.ts'
import { rowsOf } from '../../../entities/rowsOf.ts'
import type { Records } from '../../../entities/storeRecords.ts'

const reportServer = [
  'kv_api_host',
  'kv_api_port',
  'kv_api_version',
  'kv_api_custid',
  'kv_api_db_port',
  'kv_api_htaccess_username',
  'kv_api_htaccess_password',
]

const printer = [
  ['kv_qel_default_printer', ''],
  ['kv_qel_printer_lang', 'utf-8'],
  ['kv_qel_printer_port', ''],
  ['kv_qel_printer_baud_rate', ''],
] as const

/** Read by number: 1 and 24 to 29. The numbers of the kinds of clock are those that clocks carry. */
const companySettings: Row[] = [
  { qelt_no: 1, qelt_name: 'Phone Changes Allowed', qelt_define1: '3' },
  ...rowsOf('qelt_no qelt_name', [
    [2, 'Mobile'],
    [3, 'Station QR by Phone'],
    [4, 'Key-in at Station'],
    [5, 'Phone QR at Station'],
  ]).map((kind) => ({ ...kind, qelt_action_field: 'clock_action', qelt_action_value: String(kind.qelt_no) })),
  ...reportServer.map((name, place) => ({
    qelt_no: 6 + place,
    qelt_name: name,
    qelt_action_field: name,
    qelt_action_value: '',
    qelt_define1: '0',
    qelt_flag: '1',
  })),
  ...printer.map(([name, value], place) => ({
    qelt_no: 13 + place,
    qelt_name: name,
    qelt_action_field: 'kv_qel_printer',
    qelt_action_value: value,
    qelt_define1: '99',
    qelt_flag: '1',
  })),
  ...rowsOf('qelt_no qelt_name qelt_action_value', [
    [24, 'Free of Charge in Document Lines', '1'],
    [25, 'Products on a Catalogue Page', '20'],
    [26, 'Discount Percent in Document Lines', '1'],
    [27, 'Discount Amount in Document Lines', '1'],
    [28, 'Desktop Station without Face Camera', '0'],
    [29, 'Seconds between Station Codes', '20'],
  ]),
]

const documentSettings = rowsOf('glob_grp_id glob_no glob_parent glob_name glob_var_value', [
  [100, 8, 90000000, 'amount_decimals', '2'],
  [100, 9, 90000000, 'quantity_decimals', '2'],
  [100, 70, 90000000, 'repacking', '0'],
  [100, 141, 90000100, 'source_default_from', 'DBCR'],
  [5000, 5, 90000200, 'INV_AR_BILL_TAX_DEFAULT', '8'],
  [5000, 65, 90000200, 'product_minimum_price', '0'],
  [5000, 282, 90000200, 'INV_ENTRY_TAXABLE_FLAG', '1'],
  [5000, 307, 90000200, 'refresh_order_on_debtor_change', '1'],
  // New companies begin with 1.
  [5000, 324, 90000200, 'dbtr_price_category', '0'],
  [5000, 397, 90000200, 'bill_discount', '1'],
  [5000, 401, 90000200, 'INV_CUS_BIL_ORD_BILL_TAX', '0'],
  [12000, 14000, 999999999, 'delivery_address_list_limit', '50'],
  [20000, 20004, 90000000, 'so_detail_sort_by_sorting', '0'],
  [20000, 20005, 90000000, 'ti_detail_sort_by_sorting', '0'],
  // Off, since a new company has no stock that its orders could be checked against.
  [20000, 20006, 90000000, 'allow_connect_kv_api', '0'],
  // New companies begin with 1; the others go on as the setting above says.
  [20000, 20007, 90000000, 'credit_limit', ''],
])

/**
 * Number 4 is asked for by number. One with settings of its own opens them when it is added. The short cuts of the last
 * open the phone's clock, which no browser has.
 */
const widgets = rowsOf('widget_no widget_name widget_component_tag widget_default_config widget_mobile', [
  [1, 'Open Frequent', 'kv-wgt-open-frequent', '{"limit":3}'],
  [2, 'Open Recent', 'kv-wgt-open-recent', '{"limit":3}'],
  [3, 'Quick Access', 'kv-wgt-quick-access'],
  [4, 'Report Graphs', 'kv-wgt-kv-dashboard', ''],
  [5, 'Time Attendance', 'kv-wgt-time-attendance', '{"timeAttendanceQR":true,"timeAttendance":true}', 1],
])

export const settings: Records = {
  QelSetting: companySettings,
  GlobalSetting: documentSettings,
  QelWidget: widgets,
  // No screen keeps the open accounts, and the company map needs one.
  OpenAccount: [{ opa_code: 'MAIN', opa_name1: 'Main Account' }],
}
