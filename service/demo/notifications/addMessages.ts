import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { storeRecords } from '../../entities/storeRecords.ts'
import { type Notification, notifyUsers } from '../../areas/notifications/notifyUsers.ts'

/** Tells the demo users of messages to everybody and of the newest orders, so that each bell counts something. */
export async function addMessages(call: Call, today: string): Promise<void> {
  const [year, month] = today.split('-').map(Number)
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
  await notifyOfOrders(call)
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

/** The office has to invoice what sales have confirmed. */
async function notifyOfOrders(call: Call) {
  const orders = await call.db.rows<{ hd_transno: number; hd_refno: string; hd_name1: string; path: string }>(sql`
    select hd_transno, hd_refno, hd_name1, concat_ws('/', '/Inventory/Transaction/SalesOrder', hd_transno, hd_type1,
      hd_type2, hd_customer) as path
    from ord_header where hd_doc = 'AR-ORD' and hd_active = 1 and hd_order_done = 0 order by hd_sys_add_date desc
      limit 2`)
  for (const { hd_transno, hd_refno, hd_name1, path } of orders.reverse()) {
    const order = { type: 'Sales Order', record: hd_transno, path }
    await notify(call, ['sales'], { ...order, text: `${hd_refno} for ${hd_name1}`, status: 'Approved' })
    await notify(call, ['admin', 'accounts'], {
      ...order,
      text: `${hd_refno} for ${hd_name1} waits for its invoice`,
      status: 'Pending',
    })
  }
}

/** Users go by their login. */
async function notify(call: Call, logins: readonly string[], notification: Notification) {
  const users = await call.db.rows<{ user_no: number }>(
    sql`select user_no from usermst where user_login = any(${logins})`,
  )
  await notifyUsers(
    call,
    users.map(({ user_no }) => user_no),
    notification,
  )
}
