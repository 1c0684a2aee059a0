import { statusesOf } from '../../areas/companies/standard/documentTypes.ts'
import { rowsOf } from '../../entities/rowsOf.ts'
import type { Records } from '../../entities/storeRecords.ts'

/** Further document types, papers and programs of the company. */
export const officeRecords: Records = {
  // Van orders start in the state "New" and wait for the office, so that both ways of numbering are in use.
  BillControl: rowsOf(
    'bilctrl_doc bilctrl_type bilctrl_name bilctrl_desc bilctrl_prefix bilctrl_userdefine1 bilctrl_source bilctrl_sorting',
    [
      ['AR-ORD', 'S', 'VO', 'Van Order', 'VO', '', 'VAN', 2],
      ['AR-BIL', 'I', 'CSI', 'Cash Invoice', 'CI', 'I', 'OUT', 2],
    ],
  ),
  InventoryDocumentStatus: [
    ...statusesOf('AR-ORD', 'VO', ['New', 'Confirmed']),
    ...statusesOf('AR-BIL', 'CSI', ['Confirmed']),
  ],
  DocumentsManagement: rowsOf('doc_ref doc_desc doc_type', [
    ['CERT-001', 'Certificate of incorporation', 'Certificate'],
    ['LIC-014', 'Trading licence', 'Licence'],
    ['TEN-003', 'Tenancy agreement, Jalan Seroja', 'Agreement'],
    ['POL-002', 'Staff handbook', 'Policy'],
  ]),
  QelBillControl: rowsOf('bill_name bill_desc bill_prefix bill_year bill_month bill_be_flag', [
    ['QUOTATION', 'Quotations', 'QT', 'YY', 'MM', 0],
    ['DELIVERY', 'Delivery notes', 'DN', 'YYYY', 'MM', 0],
    ['THAI-QUOTE', 'Quotations of the Hat Yai office', 'QH', 'YYYY', 'MM', 1],
  ]),
  OpenAccount: rowsOf('opa_code opa_name1', [['GROUP', 'Kestrova Holdings']]),
  OpenCompanyMap: rowsOf('comp_id opa_id', [
    [1, 'MAIN'],
    [1, 'GROUP'],
  ]),
  // Both wait for their secrets.
  ClientApps: rowsOf('ca_client_id ca_app_name ca_active_flag', [['webshop', 'Web Shop', 0]]),
  MOLpayInformation: rowsOf('mp_app_name mp_merchant_ID mp_username mp_flag', [['Till', 'KESTROVA-DEMO', 'demo', 0]]),
}
