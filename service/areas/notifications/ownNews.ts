import type { Call } from '../../core/call.ts'
import { raw, type Sql, sql } from '../../database/sql.ts'
import { allOf } from '../../entities/conditions.ts'
import { ruleOf } from '../../entities/rules.ts'
import { broadcastType, todaysMessages } from './deliverBroadcasts.ts'
import { requestTypes } from './notifyUsers.ts'

/**
 * What the user was told, hasn't cleared away and can still open, for a query's `from`. Roles change, people get other
 * approvers, and broadcasts have a last day; what waits for a decision is news only for who may decide.
 */
export function ownNews(call: Call): Sql {
  const { userNo, rights } = call.session
  const open = [...rights.keys()]
  const full = open.filter((route) => rights.get(route) === 'full')
  const reach = ruleOf('ApprovalRequestHeader').within?.(call) ?? raw('true')
  const isOpen = allOf([
    // A route ends where the record's key begins. A broadcast is opened by whom it is meant for.
    sql`(noti_type = ${broadcastType} or substring(noti_goto from '^(?:/[^/0-9][^/]*)+')
      = any(case noti_desc_status when 'Pending' then ${full}::text[] else ${open}::text[] end))`,
    sql`(noti_type <> all(${Object.values(requestTypes)}) or exists (
      select from approval_request_header where aprq_no = noti_refid and aprq_sys_delete_flag = 0 and ${reach}))`,
    sql`(noti_type <> ${broadcastType} or exists (
      select from ${todaysMessages(call)} where msg_id = noti_refid and user_no = ${userNo}))`,
  ])
  return sql`notification_target join notification_event on noti_id = noti_event_id
    where noti_user_no = ${userNo} and noti_cleared = 0 and (noti_goto is null or (${isOpen}))`
}
