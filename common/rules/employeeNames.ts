interface Names {
  emp_code?: string | null
  emp_firstname?: string | null
  emp_lastname?: string | null
  emp_nicname?: string | null
}

/** "Wei Jian Tan (WJ)"; what is missing is left out. */
export const employeeDisplayName = ({ emp_firstname, emp_lastname, emp_nicname }: Names): string =>
  [emp_firstname, emp_lastname, emp_nicname && `(${emp_nicname})`].filter(Boolean).join(' ')

/** "E005 Wei Jian Tan (WJ)". */
export const employeeNameLine = (employee: Names): string => `${employee.emp_code} ${employeeDisplayName(employee)}`
