import { ReportSalesMan } from '../../../common/actions/sales/reportSalesMan.ts'
import { beginningOf, type PeriodReport } from '../../../common/routes/periodReports.ts'
import { notyHelper } from '../../core/notices.ts'
import { t } from '../../core/translations.ts'
import type { ColumnDefinition, GridColumn } from '../../forms/definitions.ts'
import type { FoundRows, Row, SearchRequest } from '../../forms/tableConfig.ts'
import { entityResource, resource } from '../../core/resource.ts'

/** By whom documents are summed. */
export interface ReportGroup {
  /** Key of a member, its entity, and the field with its name. Without one the whole company is summed. */
  member?: { key: string; entity: string; name: string }
  /** Begins the facts above the figures. */
  label: string
  /** Columns of the list of members. */
  columns: GridColumn[]
  searches: (report: PeriodReport) => ColumnDefinition[]
  /** Finds members; the values are those of the search fields. */
  search?: (request: SearchRequest) => Promise<FoundRows | readonly Row[]>
}

const column = (colHead: string, colField: string): GridColumn => ({ colHead, colField, ordering: true })

const pick = (
  id: string,
  title: string,
  model: string,
  modelMethod: string,
  code: string,
  fieldSearch?: string,
): ColumnDefinition => ({
  id,
  title,
  type: 'select',
  options: {
    allowClear: true,
    placeholder: `Select ${title}`,
    model,
    modelMethod,
    optId: id,
    optText: [code, code.replace('_code', '_name1')],
    fieldSearch,
    sorting: { column: code, direction: 'ASC' },
    defaultTrigger: false,
  },
})

/** Leads from the stores to the sources and back. */
const viewSwitch = (report: PeriodReport): ColumnDefinition => {
  const groups = ['Store', 'Source'] as const
  const data = groups.map((group) => ({ text: `By ${group}`, value: beginningOf({ ...report, group }).slice(1) }))
  return {
    id: 'view_by',
    title: '',
    type: 'radioBox',
    options: { data, options: { linkAction: true, defaultIndex: groups.indexOf(report.group as 'Store') } },
  }
}

const searchBy =
  (entity: string, key: string) =>
  async ({ limit, offset, orderColumn, orderDirection, ...values }: SearchRequest) =>
    (await entityResource(entity, [key]).search({ limit, offset, orderColumn, orderDirection, [key]: values[key] }))
      .data

/** A chosen customer or product goes with the salesman, whose row then leads to their figures. */
async function searchSalesmen({
  slmn_no,
  dbtr_no,
  prdt_no,
  ...page
}: SearchRequest): Promise<FoundRows | readonly Row[]> {
  const { getListing, getSalesman } = resource(ReportSalesMan)
  if (slmn_no)
    return (await getSalesman({ slmn_no: Number(slmn_no) })).data.map((row) => ({ ...row, dbtr_no, prdt_no }))
  if (!dbtr_no && !prdt_no) {
    const { rows, count } = (await getListing(page)).data
    return { rows: rows.map((row) => ({ ...row })), count }
  }
  notyHelper.notify(t('Salesman is not selected'), 'warning')
  return []
}

export const reportGroups: Readonly<Record<PeriodReport['group'], ReportGroup>> = {
  Store: {
    member: { key: 'st_no', entity: 'Store', name: 'st_name1' },
    label: 'By Store: ',
    columns: [column('Store Code', 'st_code'), column('Store Name', 'st_name1')],
    searches: (report) => [pick('st_no', 'Store', 'ReportStore', 'getRow', 'st_code', 'st_code'), viewSwitch(report)],
    search: searchBy('Store', 'st_no'),
  },
  Source: {
    member: { key: 'srce_no', entity: 'Source', name: 'srce_name1' },
    label: 'By Source: ',
    columns: [column('Source', 'srce_name1')],
    searches: (report) => [pick('srce_no', 'Source', 'Source', 'getSelectOptions', 'srce_code'), viewSwitch(report)],
    search: searchBy('Source', 'srce_no'),
  },
  Company: { label: 'By Company', columns: [], searches: () => [] },
  Salesman: {
    member: { key: 'slmn_no', entity: 'SalesMan', name: 'slmn_name1' },
    label: 'By Salesman: ',
    columns: [column('Salesman', 'display_name')],
    searches: () => [
      pick('slmn_no', 'Salesman', 'ReportSalesMan', 'getRow', 'slmn_code', 'slmn_no'),
      pick('dbtr_no', 'Customer', 'ReportDebtor', 'getRow', 'dbtr_code', 'dbtr_code'),
      pick('prdt_no', 'Product', 'ReportProduct', 'getList', 'prdt_code', 'prdt_code'),
    ],
    search: searchSalesmen,
  },
}
