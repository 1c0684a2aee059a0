import type { ApprovalRequestHeader } from '../../../common/actions/approval/approvalRequest.ts'
import { entryRoutes, isWaiting, type RequestGroup } from '../../../common/rules/approvalRequests.ts'
import { notFound } from '../../core/appError.ts'
import type { Call } from '../../core/call.ts'
import { raw, sql } from '../../database/sql.ts'
import { demand } from '../../entities/rights.ts'
import { findTurn, type Level, readLevels } from './chains.ts'

/** A stored request, and what the user has to do with it. */
export interface Standing {
  header: ApprovalRequestHeader
  levels: Level[]
  /** The level that has to decide; none once the request is decided, or while nobody can. */
  turn: Level | undefined
  isOwn: boolean
  /** He approves at some level. */
  isApprover: boolean
  isInTurn: boolean
  /** A level of his has approved, and it isn't his turn again. */
  isLevelApproved: boolean
}

/** A request for its requester and his approvers; 404 for all others. */
export const readStanding = (call: Call, number: number): Promise<Standing> => findStanding(call, number, false)

/** The same for someone about to change it: others wait until he has. With `group` only a request of that kind. */
export async function holdStanding(call: Call, number: number, group?: RequestGroup): Promise<Standing> {
  const standing = await findStanding(call, number, true)
  const { approval_group } = standing.header
  if (group && approval_group !== group) throw notFound()
  demand(call.session.rights.get(entryRoutes[approval_group]) === 'full')
  return standing
}

async function findStanding({ db, session }: Call, number: number, isHeld: boolean): Promise<Standing> {
  const header = await db.row<ApprovalRequestHeader>(sql`select * from approval_request_header
    where aprq_no = ${number} and aprq_sys_delete_flag = 0 ${raw(isHeld ? 'for update' : '')}`)
  if (!header) throw notFound()
  const [levels, approved] = await Promise.all([
    readLevels(db, header.approval_group, header.aprq_emp_request),
    db.rows<{ level: number }>(
      sql`select apv_approved_order as level from approval_approver_control_approved where aprq_no = ${number}`,
    ),
  ])
  const mine = levels.filter(({ approvers }) => approvers.includes(session.employeeId!))
  const isOwn = header.aprq_emp_request === session.employeeId
  if (!isOwn && !mine.length) throw notFound()
  const turn = isWaiting(header.aprq_approval_status) ? findTurn(levels, header.aprq_approved_level) : undefined
  const isInTurn = mine.some((level) => level === turn)
  const isLevelApproved = !isInTurn && mine.some(({ order }) => approved.some(({ level }) => level === order))
  return { header, levels, turn, isOwn, isApprover: mine.length > 0, isInTurn, isLevelApproved }
}
