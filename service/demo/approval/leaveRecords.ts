import type { Row } from '../../core/call.ts'
import type { Records } from '../../entities/storeRecords.ts'
import { employees } from '../masterdata/employees.ts'
import { entitlementOf } from '../attendance/workTime.ts'

/** Annual leave of last year, this one and the next; medical leave has no period. */
function budgets(today: string, staff: readonly Row[]): Row[] {
  const year = Number(today.slice(0, 4))
  return staff.flatMap((person) => {
    const budget = (type: string, period: Row = {}): Row => {
      const service = (Date.parse(today) - Date.parse(String(person.emp_datejoined))) / 86_400_000
      const days = entitlementOf(String(person.emp_leavescheme), type, service)
      return {
        budget_emp_no: person.emp_code,
        budget_approval_no: type,
        budget_number: days,
        budget_generated: days,
        ...period,
      }
    }
    return [
      ...[year - 1, year, year + 1].map((each) =>
        budget('AL', { budget_start_date: `${each}-01-01`, budget_end_date: `${each}-12-31` }),
      ),
      budget('ML'),
    ]
  })
}

/** Leave of the employees, and the department that has the last word on every request. */
export function leaveRecords(today: string): Records {
  const staff = employees(today)
  return {
    ApprovalBudget: budgets(today, staff),
    ApprovalApproverControlMap: [1, 2, 3].map((apvctrl_no) => ({
      apvctrl_no,
      apvctrlm_order: 2,
      apvctrlm_by_emp_defines: ['E018', 'E019'],
    })),
  }
}
