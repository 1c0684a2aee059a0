/*
 * Sets up the approval groups, the kinds of request in them, and one approver control with a
 * single map row for each of the first three groups. The tables hang together by number alone:
 * Annual Leave (1) names group 1, control 1 names the same group, and the map row 1, 1, 1 belongs
 * to that control.
 */
import { rowsOf } from '../../../entities/rowsOf.ts'
import type { Records } from '../../../entities/storeRecords.ts'

/**
 * Shared by three tables, so a changed number moves a group, its requests and its control
 * together. The map below repeats the control numbers by hand and has to be kept in step. Group 4
 * has neither a request nor a control here.
 */
const [leave, changeDate, timeAttendance] = [1, 2, 3]

/** What can be asked for and who decides: the supervisor, until the company names others. */
export const approvalRecords: Records = {
  ApprovalGroup: rowsOf('approval_grp_no approval_grp_code approval_grp_name', [
    [leave, 'LEAVE', 'Leave'],
    [changeDate, 'DATE', 'Change Date'],
    [timeAttendance, 'TIME', 'Time Attendance'],
    [4, 'BUDGET', 'Budget'],
  ]),
  Approval: rowsOf('approval_no approval_code approval_name1 approval_grp_no', [
    [1, 'AL', 'Annual Leave', leave],
    [2, 'ML', 'Medical Leave', leave],
    [3, 'EL', 'Emergency Leave', leave],
    [4, 'HL', 'Hospitalisation Leave', leave],
    [5, 'MT', 'Maternity Leave', leave],
    [6, 'PT', 'Paternity Leave', leave],
    [7, 'CL', 'Compassionate Leave', leave],
    [8, 'UL', 'Unpaid Leave', leave],
    [10000, 'CD', 'Change Date', changeDate],
    [10001, 'TA', 'Time Attendance', timeAttendance],
  ]),
  ApprovalApproverControl: rowsOf('apvctrl_no approval_grp_no', [
    [1, leave],
    [2, changeDate],
    [3, timeAttendance],
  ]),
  ApprovalApproverControlMap: rowsOf('apvctrl_no apvctrlm_order apvctrlm_by_parent', [
    [1, 1, 1],
    [2, 1, 1],
    [3, 1, 1],
  ]),
}
