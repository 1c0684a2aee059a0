import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { notifyUsers } from '../notifications/notifyUsers.ts'
import { holdersOf } from './mayEnter.ts'

const mostNames = 5

interface OfficeNews {
  type: string
  record: number
  /** Whom it is about. */
  names: readonly string[]
  /** A translation key with "count" and "names" in it. */
  text: string
  /** The screen that puts it right: whoever may write there is told. */
  path: string
}

/** Tells the office about some people: once for the same ones, and until there are none. */
export async function tellOffice(call: Call, { names, ...event }: OfficeNews): Promise<void> {
  const { db } = call
  const figures = {
    count: names.length,
    names: names.slice(0, mostNames).join(', ') + (names.length > mostNames ? ' …' : ''),
  }
  const isSame = sql`noti_type = ${event.type} and noti_refid = ${event.record}`
  await db.run(sql`delete from notification_target using notification_event
    where noti_id = noti_event_id and ${isSame} and noti_figures <> ${JSON.stringify(figures)}`)
  if (!names.length) return
  const users = await db.rows<{ user_no: number }>(sql`${holdersOf(event.path)} and user_no not in (
    select noti_user_no from notification_target join notification_event on noti_id = noti_event_id where ${isSame})`)
  await notifyUsers(
    call,
    users.map(({ user_no }) => user_no),
    { figures, ...event },
  )
}
