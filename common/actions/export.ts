import { action, type } from './action.ts'
import type { ByteList } from './fileUpload.ts'

export const Export = {
  /** Writes report rows into a spreadsheet as a template says; `header` is the template as `getTemplateDetails` answers it. */
  getExport: action({
    method: 'PUT',
    path: '/api/Export/Excel',
    right: 'signedIn',
    input: { header: 'record', data: 'records' },
    reply: type<{ buffer: ByteList }>(),
  }),
}
