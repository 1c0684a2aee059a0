import { stamps, userDefined } from '../columns.ts'
import { grouped } from '../grouped.ts'
import type { Table } from '../table.ts'

export const deliveryAddress: Table = {
  entity: 'DeliveryAddress',
  table: 'deltoadressmst',
  prefix: 'dlto_',
  key: ['dlto_no'],
  ...grouped({
    General: {
      dlto_debtor_no: { type: 'reference', to: 'Debtor', required: true, quick: true, index: true },
      dlto_code: { type: 'code', required: true, quick: true },
      dlto_name1: { type: 'text', required: true, quick: true },
      dlto_name2: { type: 'text' },
      dlto_del1: { type: 'text', label: 'Delivery Address 1', quick: true },
      dlto_del2: { type: 'text', label: 'Delivery Address 2', quick: true },
      dlto_del3: { type: 'text', label: 'Delivery Address 3' },
      dlto_del4: { type: 'text', label: 'Delivery Address 4' },
      dlto_area_no: { type: 'reference', to: 'Area', quick: true },
      dlto_state_no: { type: 'reference', to: 'State' },
      dlto_hour: { type: 'text' },
      dlto_active: { type: 'flag', initial: 1, quick: true },
    },
    Contact: {
      dlto_attention: { type: 'text' },
      dlto_contact_person: { type: 'text' },
      dlto_off_tel: { type: 'phone', quick: true },
      dlto_fax: { type: 'phone' },
      dlto_email: { type: 'email' },
    },
    Other: {
      dlto_vat_group: { type: 'reference', to: 'TaxGroup', only: { vat_module: 'OUTPUT' } },
      dlto_openedsince: { type: 'date', label: 'Opened Since' },
    },
    'User Defined': userDefined('dlto_'),
    System: {
      dlto_no: { type: 'serial' },
      dlto_sorting: { type: 'integer' },
      ...stamps('dlto_'),
    },
  }),
  list: ['dlto_code', 'dlto_name1', 'dlto_debtor_no', 'dlto_del1', 'dlto_del2', 'dlto_area_no', 'dlto_attention', 'dlto_off_tel', 'dlto_active'],
  search: ['dlto_code', 'dlto_name1', 'dlto_debtor_no', 'dlto_area_no', 'dlto_active'],
  // Many debtors have an "HQ": whoever picks from all of them sees where each lies.
  display: ['dlto_code', 'dlto_name1', 'dlto_del1'],
  brief: ['dlto_name1'],
  unique: [['dlto_debtor_no', 'dlto_code']],
  keptFor: 'documents',
  readers: ['/Inventory/Transaction/SalesOrder', '/Inventory/Transaction/TaxInvoice'],
}
