import type { BroadcastRow, ExtendedBroadCastMsg } from '../../../common/actions/notifications/broadCastMsg.ts'
import type { Call, Handlers } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { signPicture } from '../dashboard/signedPicture.ts'

/** Messages of today that name the user, his department or one of his roles, or nobody at all. */
const findMessages = ({ db, session }: Call, id?: number | null) =>
  db.rows<BroadcastRow>(sql`select msg_id, msg_title, coalesce(msg_message, '') as msg_message from broadcast_msg, usermst left join thp_employee on emp_id = user_emp_id
    where user_no = ${session.userNo} and msg_sys_delete_flag = 0 and (${id ?? null}::integer is null or msg_id = ${id ?? null})
      and (now() at time zone ${session.company.timeZone})::date between coalesce(msg_startdate, '-infinity') and coalesce(msg_enddate, 'infinity')
      and (concat(msg_receiver, msg_receiver_department, msg_receiver_role) = ''
        or user_no::text = any(string_to_array(msg_receiver, ',')) or emp_deptid::text = any(string_to_array(msg_receiver_department, ','))
        or string_to_array(user_roles, ',') && string_to_array(msg_receiver_role, ','))
    order by msg_id desc`)

export const broadcastHandlers: Handlers<typeof ExtendedBroadCastMsg> = {
  async search(call, { msg_id }) {
    const rows = await findMessages(call, msg_id)
    return { data: { rows, count: rows.length } }
  },

  async getPictures(call, { msg_id }) {
    if (!(await findMessages(call, msg_id)).length) return { data: [] }
    const rows = await call.db.rows<{ notes_value: string }>(
      sql`select notes_value from notes_values where notes_code = 'MOBILE_MSG_FILE' and notes_link_no = ${msg_id} order by notes_seq`,
    )
    return {
      data: rows.map(({ notes_value }) => ({ picture: signPicture(call.service, call.session, 'note', notes_value) })),
    }
  },
}
