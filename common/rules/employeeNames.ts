interface Names {
  emp_code?: string | null
  emp_firstname?: string | null
  emp_lastname?: string | null
  emp_nicname?: string | null
}

/** "Wei Jian Tan (WJ)"; what is missing is left out. */
export const employeeDisplayName = ({ emp_firstname, emp_lastname, emp_nicname }: Names): string =>
  [emp_firstname, emp_lastname, emp_nicname && `(${emp_nicname})`].filter(Boolean).join(' ')

/**
 * Answers how to name each of some employees: as `nameOf` does, and "E005 : Wei Jian Tan" where it would call another of
 * them the same.
 */
export function tellApart<Employee extends Names>(
  employees: readonly Employee[],
  nameOf: (employee: Employee) => string = employeeDisplayName,
): (employee: Employee) => string {
  const owners = new Map<string, Employee['emp_code']>()
  const shared = new Set<string>()
  for (const employee of employees) {
    const name = nameOf(employee).toLowerCase()
    if (owners.has(name) && owners.get(name) !== employee.emp_code) shared.add(name)
    owners.set(name, employee.emp_code)
  }
  return (employee) => {
    const name = nameOf(employee)
    return shared.has(name.toLowerCase()) ? [employee.emp_code, name].filter(Boolean).join(' : ') : name
  }
}

/** "E005 Wei Jian Tan (WJ)". */
export const employeeNameLine = (employee: Names): string => `${employee.emp_code} ${employeeDisplayName(employee)}`
