import type { Plan } from './plan.ts'

interface Leave {
  aprq_emp_request: number
  ApprovalRequestDetails: readonly { aprdt_start_date: string; aprdt_end_date: string }[]
}

/** The request for leave that covers a plan's day; of several the last. */
export const findLeave = <L extends Leave>(leaves: readonly L[], { ws_employee, ws_date }: Plan): L | undefined =>
  leaves.findLast(
    ({ aprq_emp_request, ApprovalRequestDetails: [days] }) =>
      aprq_emp_request === ws_employee && days && days.aprdt_start_date <= ws_date && ws_date <= days.aprdt_end_date,
  )
