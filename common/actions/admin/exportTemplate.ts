import { action, type } from '../action.ts'
import type { ByteList } from '../files/fileUpload.ts'
import type { DataReply } from '../replies.ts'

export const templateRoute = '/SetupUtilities/ExportTemplate'

export type TemplateHeader = {
  trh_no: number
  /** The report that it belongs to. */
  trm_no: number
  trh_name: string
  trh_active: number
  /** 1 for the pattern of a report's templates, which never changes. */
  trh_tmp_master: number
  trh_sys_last_mod_date: string | null
}

/** One column of the sheet. */
export type TemplateDetail = {
  trdt_field_name: string
  trdt_display_name: string
  /** Position, from 1. */
  trdt_field_sort: number
  trdt_active: number
}

/** Columns by their position; those without one keep their place among each other. */
export const inOrder = <Detail extends { trdt_field_sort?: number | null }>(sent: readonly Detail[]): Detail[] =>
  sent.toSorted((a, b) => (a.trdt_field_sort ?? 0) - (b.trdt_field_sort ?? 0))

export type Template = TemplateHeader & { TemplateReportDetails: TemplateDetail[] }

const detail = {
  trdt_field_name: 'text',
  trdt_display_name: 'text?',
  trdt_field_sort: 'integer?',
  trdt_active: 'flag?',
} as const
const write = { method: 'PUT', right: { routes: [templateRoute], write: true } } as const
const header = {
  trh_no: 'integer',
  trh_name: 'text?',
  trh_active: 'flag?',
  /** A change sends back when its template was saved last, or replaces whatever is stored. */
  trh_sys_last_mod_date: 'text?',
} as const
const save = {
  ...write,
  input: { header, details: [detail] },
  reply: type<Template>(),
} as const

export const ExtendedTemplateHeader = {
  getTemplateDetails: action({
    method: 'GET',
    path: '/api/TemplateReportHeader/withDetails/:trh_no',
    right: 'signedIn',
    input: { trh_no: 'integer' },
    reply: type<Template>(),
  }),
  getTemplateLists: action({
    method: 'GET',
    path: '/api/TemplateReportHeader/Lists/:trm_no',
    right: 'signedIn',
    input: { trm_no: 'integer' },
    reply: type<DataReply<Pick<TemplateHeader, 'trh_no' | 'trh_name'>>>(),
  }),
  /** `trh_no` names the template that is copied. */
  createTemplateWithDetails: action({ ...save, path: '/api/TemplateReportHeader/Create' }),
  updateTemplateWithDetails: action({ ...save, path: '/api/TemplateReportHeader/Update' }),
  deleteTemplateWithDetails: action({
    ...write,
    path: '/api/TemplateReportHeader/Delete',
    input: { header: { trh_no: 'integer' } },
    reply: type<{ result: boolean }>(),
  }),
}

export const Export = {
  /** Writes a report's rows into a workbook by a template. */
  getExport: action({
    method: 'PUT',
    path: '/api/Export/Excel',
    isRead: true,
    isUnread: true,
    right: 'signedIn',
    input: { header: { TemplateReportDetails: [detail] }, data: 'records' },
    reply: type<{ buffer: ByteList }>(),
  }),
}
