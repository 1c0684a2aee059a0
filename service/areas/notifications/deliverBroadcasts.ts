import { tableOf } from '../../../common/dictionary/dictionary.ts'
import type { Call } from '../../core/call.ts'
import { type Sql, sql } from '../../database/sql.ts'
import { changedFields } from '../../entities/audit.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { notifyUsers } from './notifyUsers.ts'

/** Kind of event of a broadcast message. */
export const broadcastType = 'Broadcast Message'

/** Messages of today, each with the users that it names: themselves, their department, a role, or nobody at all. */
export const todaysMessages = ({ session }: Call): Sql => sql`
  broadcast_msg join (usermst left join thp_employee on emp_id = user_emp_id) on msg_sys_delete_flag = 0
    and (now() at time zone ${session.company.timeZone})::date
      between coalesce(msg_startdate, '-infinity') and coalesce(msg_enddate, 'infinity')
    and (concat(msg_receiver, msg_receiver_department, msg_receiver_role) = ''
      or user_no::text = any(string_to_array(msg_receiver, ','))
      or emp_deptid::text = any(string_to_array(msg_receiver_department, ','))
      or string_to_array(user_roles, ',') && string_to_array(msg_receiver_role, ','))`

/** Rings the receivers' bells for every message whose first day has come, once. */
export async function deliverBroadcasts(call: Call): Promise<void> {
  await lockBroadcasts(call)
  const due = await call.db.rows<{ record: number; text: string; users: number[] }>(sql`
    select msg_id as record, msg_title as text, array_agg(user_no) as users from ${todaysMessages(call)}
    where user_sys_delete_flag = 0
      and not exists (select from notification_event where noti_type = ${broadcastType} and noti_refid = msg_id)
    group by msg_id order by msg_id`)
  for (const { record, text, users } of due)
    await notifyUsers(call, users, { type: broadcastType, record, text, path: `/Reports/BroadCastMsg/${record}` })
}

const lockBroadcasts = ({ db, session }: Call) =>
  db.run(sql`select pg_advisory_xact_lock(hashtext('broadcasts'), ${session.company.id})`)

const messages = tableOf('BroadCastMsg')!

/** A changed message is told anew, to those whom it names now. */
export const broadcastRule: SavingRule = {
  lock: lockBroadcasts,
  prepare({ session }, values, before) {
    if (!before) values.msg_sender ??= session.userNo
  },
  async follow(call, after, before) {
    if (before && after && !changedFields(messages, Object.keys(after), before, after).length) return
    if (before)
      await call.db.run(sql`
        with told as (
          delete from notification_event where noti_type = ${broadcastType} and noti_refid = ${before.msg_id} returning noti_id)
        delete from notification_target using told where noti_event_id = noti_id`)
    await deliverBroadcasts(call)
  },
}
