import { action, type } from '../action.ts'

/** One row of a sheet, by the texts of its first row. */
export type ImportRow = Record<string, unknown>

/** A row that became no employee. */
export interface RefusedRow extends ImportRow {
  /** Translation key. */
  reason: string
  /** Of a text that is too long, with the most letters that it may have. */
  heading?: string
  limit?: number
}

/** The headings that are read, with the employee's fields that they fill. */
export const importedFields = {
  'Employee Code': 'emp_code',
  Firstname: 'emp_firstname',
  Lastname: 'emp_lastname',
  Nickname: 'emp_nicname',
  'Date Join': 'emp_datejoined',
  emp_deptid: 'emp_deptid',
  Email: 'emp_email',
  'Cell Phone': 'emp_cellphone',
} as const

export const ExtendedEmployee = {
  /** Creates an employee of each good row. The others come back with a `reason`. */
  setEmployeesImport: action({
    method: 'PUT',
    path: '/api/Employee/ImportEmployee',
    listBody: 'rows',
    right: { routes: ['/SetupUtilities/UserSetup/ImportEmployee'], write: true },
    input: { rows: 'records' },
    reply: type<{ successList: ImportRow[]; failList: RefusedRow[] }>(),
  }),
}
