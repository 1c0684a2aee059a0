import { action, type } from './action.ts'
import type { DataReply } from './replies.ts'

export interface TemplateHeader {
  trh_no: number
  /** Report module that the template belongs to. */
  trm_no: number
  trh_name: string
  trh_active: number
  /** 1 marks the module's master, the pattern of new templates. */
  trh_tmp_master: number
}

export interface TemplateDetail {
  trdt_no?: number
  trdt_field_name: string
  /** Heading of the column. */
  trdt_display_name: string
  trdt_active: number
  /** Place of the column, from 1. */
  trdt_field_sort: number
}

const header = { trh_no: 'integer?', trm_no: 'integer', trh_name: 'text', trh_active: 'flag', trh_tmp_master: 'flag' } as const
const detail = {
  trdt_no: 'integer?',
  trdt_field_name: 'text',
  trdt_display_name: 'text',
  trdt_active: 'flag',
  trdt_field_sort: 'integer',
} as const
const right = { routes: ['/SetupUtilities/ExportTemplate'], write: true } as const

/** Templates that say which fields of a report go into a spreadsheet, in which order and under which headings. */
export const ExtendedTemplateHeader = {
  getTemplateDetails: action({
    method: 'GET',
    path: '/api/TemplateReportHeader/withDetails/:trh_no',
    right: 'signedIn',
    input: { trh_no: 'integer' },
    reply: type<TemplateHeader & { TemplateReportDetails: TemplateDetail[] }>(),
  }),
  getTemplateLists: action({
    method: 'GET',
    path: '/api/TemplateReportHeader/Lists/:trm_no',
    right: 'signedIn',
    input: { trm_no: 'integer' },
    reply: type<DataReply<TemplateHeader>>(),
  }),
  createTemplateWithDetails: action({
    method: 'PUT',
    path: '/api/TemplateReportHeader/Create',
    right,
    input: { header, details: [detail] },
    reply: type<TemplateHeader>(),
  }),
  updateTemplateWithDetails: action({
    method: 'PUT',
    path: '/api/TemplateReportHeader/Update',
    right,
    input: { header, details: [detail] },
    reply: type<{ result: boolean }>(),
  }),
  deleteTemplateWithDetails: action({
    method: 'PUT',
    path: '/api/TemplateReportHeader/Delete',
    right,
    input: { header },
    reply: type<{ result: boolean }>(),
  }),
}
