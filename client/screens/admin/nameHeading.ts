import { importedFields } from '../../../common/actions/admin/employeeImport.ts'
import { t } from '../../core/translations.ts'

/** The titles of the preview's columns, by the headings that the import reads. */
const titles: Readonly<Record<keyof typeof importedFields, string>> = {
  'Employee Code': 'emp_code',
  Firstname: 'emp_firstname',
  Lastname: 'emp_lastname',
  Nickname: 'emp_nickname',
  'Date Join': 'emp_datejoin',
  emp_deptid: 'emp_deptid',
  Email: 'emp_email',
  'Cell Phone': 'emp_cellphone',
}

/** The titles in English, which a sheet may have whatever the reader's language. */
const english: Readonly<Record<string, string>> = {
  firstname: 'Firstname',
  lastname: 'Lastname',
  nickname: 'Nickname',
  department: 'emp_deptid',
  phone: 'Cell Phone',
}

const plain = (text: string) => text.toLowerCase().replace(/\s+/g, '')

/** What a heading stands for that is written as the preview or the import spells it, whatever its case and blanks. */
export function nameHeading(written: string): string {
  const typed = plain(written)
  const headings = Object.entries(titles)
  const known = headings.find(([heading, title]) => [plain(heading), plain(t(title))].includes(typed))
  return known?.[0] ?? english[typed] ?? written
}
