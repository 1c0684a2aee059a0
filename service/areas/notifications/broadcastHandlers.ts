/*
 * Gives the signed-in user the broadcast messages that name him today, and their pictures. Both
 * handlers go through `findMessages`, so a message that is meant for others or outside its dates
 * yields an empty result and no error.
 */
import type { BroadcastRow, ExtendedBroadCastMsg } from '../../../common/actions/notifications/broadCastMsg.ts'
import type { Call, Handlers } from '../../core/call.ts'
import { signPicture } from '../../core/signedPicture.ts'
import { sql } from '../../database/sql.ts'
import { readReportServer } from '../../entities/readReportServer.ts'
import { todaysMessages } from './deliverBroadcasts.ts'

/** The user's messages of today. */
const findMessages = (call: Call, id?: number | null) =>
  call.db.rows<BroadcastRow>(sql`select msg_id, msg_title, coalesce(msg_message, '') as msg_message
    from ${todaysMessages(call)}
    where user_no = ${call.session.userNo} and (${id ?? null}::integer is null or msg_id = ${id ?? null})
    order by msg_id desc`)

export const broadcastHandlers: Handlers<typeof ExtendedBroadCastMsg> = {
  // Without a `msg_id` the condition on it falls away and the user's messages of today come back,
  // newest first.
  async search(call, { msg_id }) {
    const rows = await findMessages(call, msg_id)
    return { data: { rows, count: rows.length } }
  },

  async getPictures(call, { msg_id }) {
    // They lie on the company's report server.
    if (!(await findMessages(call, msg_id)).length || !(await readReportServer(call.service, call.db)))
      return { data: [] }
    // The notes don't say whom a message names, so this is read only after the check above.
    const rows = await call.db.rows<{ notes_value: string }>(
      sql`select notes_value from notes_values where notes_code = 'MOBILE_MSG_FILE' and notes_link_no = ${msg_id}
        order by notes_seq`,
    )
    return {
      data: rows.map(({ notes_value }) => ({ picture: signPicture(call.service, call.session, 'note', notes_value) })),
    }
  },
}
