import { raw } from '../../database/sql.ts'

/** The columns that name a budget's employee and leave type, for a query on budgets. */
export const displayNames = raw(`
  (select emp_code || ' : ' || concat_ws(' ', emp_firstname, emp_lastname) from thp_employee
    where emp_id = budget_emp_no) as emp_display_name,
  (select approval_code || ' : ' || approval_name1 from approvalmst
    where approval_no = budget_approval_no) as approval_display_name`)
