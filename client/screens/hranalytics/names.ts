import type { EmployeeNames } from '../../../common/actions/hranalytics/reportRows.ts'
import { titleOf } from '../../forms/employeeTitles.ts'
import { decodeHtmlEntity } from '../../forms/htmlEntities.ts'

type Names = Partial<EmployeeNames>

/** "E005 : Wei Jian Tan (WJ)"; the code alone for somebody without a name. */
export const codedTitleOf = (employee: Names): string =>
  [decodeHtmlEntity(employee.emp_code), titleOf(employee)].filter(Boolean).join(' : ')

/** "E005 : Wei Jian Tan WJ"; what is missing is left out. */
export const displayEmployee = ({ emp_code, emp_firstname, emp_lastname, emp_nicname }: Names): string =>
  decodeHtmlEntity([emp_code && `${emp_code} :`, emp_firstname, emp_lastname, emp_nicname].filter(Boolean).join(' '))

/** The same for narrow tables. */
export const displayUncoded = (employee: Names): string => displayEmployee({ ...employee, emp_code: '' })
