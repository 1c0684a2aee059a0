import type { Call } from '../../core/call.ts'
import { notifyUsers } from '../notifications/notifyUsers.ts'
import { holdersOf } from './mayEnter.ts'

/** Tells all who may write on a screen what an update has changed there; `text` is a key with `figures` in it. */
export async function tellOfUpdate(
  call: Call,
  screen: string,
  text: string,
  figures: Readonly<Record<string, string | number>>,
): Promise<void> {
  const users = await call.db.rows<{ user_no: number }>(holdersOf(screen))
  await notifyUsers(
    call,
    users.map(({ user_no }) => user_no),
    { type: 'Update', record: 0, text, figures, path: screen },
  )
}
