import { ReportSalesMan } from '../../../common/actions/sales/reportSalesMan.ts'
import { beginningOf, type PeriodReport } from '../../../common/routes/periodReports.ts'
import type { ColumnDefinition } from '../../forms/definitions.ts'
import type { FoundRows, Row, SearchRequest } from '../../forms/tableConfig.ts'
import { entityResource, resource } from '../../core/resource.ts'

/** By whom documents are summed. */
export interface ReportGroup {
  /** Key of a member, its entity, and the field with its name. Without one the whole company is summed. */
  member?: { key: string; entity: string; name: string }
  /** Begins the facts above the figures. */
  label: string
  /** Columns of the list of members, heading to field. */
  columns: Record<string, string>
  searches: ColumnDefinition[]
  /** Warning about a search that names no member; without one such a search finds all. */
  unchosen?: string
  /** Finds members; the values are those of the search fields. */
  search?: (request: SearchRequest) => Promise<FoundRows | readonly Row[]>
}

/** A search field that offers the records of a call once something is typed; `code` names their text. */
export const pick = (
  id: string,
  title: string,
  model: string,
  modelMethod: string,
  code: string,
  fieldSearch?: string,
  where?: Record<string, unknown>,
): ColumnDefinition => ({
  id,
  title,
  type: 'select',
  options: {
    allowClear: true,
    placeholder: `Select ${title}`,
    model,
    modelMethod,
    optId: code.replace('_code', '_no'),
    optText: [code, code.replace('_code', '_name1')],
    fieldSearch,
    where,
    sorting: { column: code, direction: 'ASC' },
    defaultTrigger: false,
  },
})

export const storeField = pick('st_no', 'Store', 'ReportStore', 'getRow', 'st_code', 'st_code')

/** Leads from the stores to the sources and back. */
export const viewSwitch = (report: PeriodReport): ColumnDefinition => {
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
  limit,
  offset,
  orderColumn,
  orderDirection,
}: SearchRequest): Promise<FoundRows> {
  const { getListing, getSalesman } = resource(ReportSalesMan)
  const paging = { limit, offset, orderColumn, orderDirection }
  const { rows, count } = (await (slmn_no ? getSalesman({ slmn_no: Number(slmn_no) }) : getListing(paging))).data
  return { rows: rows.map((row) => ({ ...row, ...(slmn_no ? { dbtr_no, prdt_no } : {}) })), count }
}

export const reportGroups: Readonly<Record<PeriodReport['group'], ReportGroup>> = {
  Store: {
    member: { key: 'st_no', entity: 'Store', name: 'st_name1' },
    label: 'By Store: ',
    columns: { 'Store Code': 'st_code', 'Store Name': 'st_name1' },
    searches: [storeField],
    search: searchBy('Store', 'st_no'),
  },
  Source: {
    member: { key: 'srce_no', entity: 'Source', name: 'srce_name1' },
    label: 'By Source: ',
    columns: { Source: 'srce_name1' },
    searches: [pick('srce_no', 'Source', 'Source', 'getSelectOptions', 'srce_code')],
    search: searchBy('Source', 'srce_no'),
  },
  Company: { label: 'By Company', columns: {}, searches: [] },
  Salesman: {
    member: { key: 'slmn_no', entity: 'SalesMan', name: 'slmn_name1' },
    label: 'By Salesman: ',
    columns: { Salesman: 'display_name' },
    unchosen: 'Salesman is not selected',
    searches: [
      // Whoever has left has still sold.
      pick('slmn_no', 'Salesman', 'ReportSalesMan', 'getRow', 'slmn_code', 'slmn_no', { slmn_flag: [0, 1] }),
      pick('dbtr_no', 'Customer', 'ReportDebtor', 'getRow', 'dbtr_code', 'dbtr_code'),
      pick('prdt_no', 'Product', 'ReportProduct', 'getList', 'prdt_code', 'prdt_code'),
    ],
    search: searchSalesmen,
  },
}
