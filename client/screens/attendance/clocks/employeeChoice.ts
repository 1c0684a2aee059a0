/** Options of a select list of employees. */
export const employeeChoice = {
  model: 'Employee',
  modelMethod: 'getSelectOptions',
  optId: 'emp_id',
  optText: '{{emp_code}} : {{emp_firstname}} {{emp_lastname}}',
  sorting: { column: 'emp_firstname', direction: 'ASC' },
  placeholder: 'Select Employee',
} as const
