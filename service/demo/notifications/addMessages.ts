/*
 * Stores two broadcast messages that start today, then a note for each one that names its picture.
 * The second message announces a stock count on the last day of the current month.
 */
import type { Call } from '../../core/call.ts'
import { storeRecords } from '../../entities/storeRecords.ts'

/** Two messages to everybody, so that each bell counts something. Their pictures lie on the report server. */
export async function addMessages(call: Call, today: string): Promise<void> {
  const [year, month] = today.split('-').map(Number)
  // `month` counts from 1 but `Date.UTC` from 0, so this is day 0 of the next month, the last of
  // this one: 2026-02-10 gives 28 February 2026. Formatting in UTC keeps the server's time zone
  // from shifting the day.
  const countDay = new Date(Date.UTC(year!, month!, 0)).toLocaleDateString('en-GB', {
    dateStyle: 'long',
    timeZone: 'UTC',
  })
  const messages = [
    {
      msg_title: 'New delivery days',
      msg_message:
        'From next week each region has a day of its own. Please agree on it with your customers when you take their orders.',
      picture: 'delivery-days.svg',
    },
    {
      msg_title: `Stock count on ${countDay}`,
      msg_message: `We count all stores on <b>${countDay}</b>, from 4 pm. Orders taken after 3 pm leave on the next day.`,
      picture: 'stock-count.svg',
    },
  ]
  // `notes_link_no` and `msg_id` are both `place + 1`, which ties each picture to its message.
  // `picture` is left out of the message rows.
  await storeRecords(call, [
    {
      BroadCastMsg: messages.map(({ picture: _picture, ...message }, place) => ({
        ...message,
        msg_id: place + 1,
        msg_sender: 'admin',
        msg_startdate: today,
      })),
    },
    {
      NotesValues: messages.map(({ picture }, place) => ({
        notes_no: 1,
        notes_code: 'MOBILE_MSG_FILE',
        notes_link_no: place + 1,
        notes_seq: 1,
        notes_value: picture,
      })),
    },
  ])
}
