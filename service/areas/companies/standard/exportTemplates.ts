import type { Row } from '../../../core/call.ts'
import { rowsOf } from '../../../entities/rowsOf.ts'
import type { Records } from '../../../entities/storeRecords.ts'

/** Reports that can be exported by a template, each with the fields of its rows and their headings. */
const reports: readonly (readonly [name: string, fields: Readonly<Record<string, string>>])[] = [
  [
    'Stock Balance',
    {
      st_code: 'Store',
      prdt_code: 'Code',
      prdt_name1: 'Product',
      prdt_bal: 'Balance',
      availability: 'Availability',
      so_qty: 'On Sales Orders',
    },
  ],
  ['Top Selling Products', { dt_desc: 'Product', qty_sales: 'Quantity', nett_sales: 'Net Sales' }],
]

const fieldsOf = (template: number, fields: Readonly<Record<string, string>>): Row[] =>
  Object.entries(fields).map(([field, heading], place) => ({
    trh_no: template,
    trdt_field_name: field,
    trdt_display_name: heading,
    trdt_field_sort: place + 1,
  }))

/** Each report has a master template, the pattern of those that users make. */
export const exportTemplates: Records = {
  TemplateReportModules: reports.map(([name], place) => ({ trm_no: place + 1, trm_name: name })),
  TemplateReportHeader: rowsOf(
    'trh_no trm_no trh_name',
    reports.map(([name], place) => [place + 1, place + 1, name]),
  ).map((row) => ({ ...row, trh_tmp_master: 1 })),
  TemplateReportDetails: reports.flatMap(([, fields], place) => fieldsOf(place + 1, fields)),
}
