import type { EmployeeNames } from '../../common/actions/hranalytics/reportRows.ts'
import { employeeDisplayName, tellApart } from '../../common/rules/employeeNames.ts'
import { decodeHtmlEntity } from './htmlEntities.ts'

type Names = Partial<EmployeeNames>

/** "Wei Jian Tan (WJ)". */
export const titleOf = (employee: Names): string => decodeHtmlEntity(employeeDisplayName(employee))

/** Titles for the people of a list, with their codes where two would have the same. */
export const titlesOf = <Employee extends Names>(people: readonly Employee[]): ((employee: Employee) => string) =>
  tellApart(people, titleOf)
