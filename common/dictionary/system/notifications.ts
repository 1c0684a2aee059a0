import { stamps } from '../columns.ts'
import type { Table } from '../table.ts'

/** Something that people should know of, told once to all its receivers. */
export const notificationEvent: Table = {
  entity: 'NotificationEvent',
  table: 'notification_event',
  prefix: 'noti_',
  key: ['noti_id'],
  columns: {
    noti_id: { type: 'serial' },
    noti_type: { type: 'text', required: true },
    /** Key of the record that it is about. */
    noti_refid: { type: 'integer', label: 'Record' },
    noti_desc: { type: 'text' },
    /** What stands in the description's placeholders, as JSON. */
    noti_figures: { type: 'text', label: 'Figures' },
    noti_desc_status: { type: 'text', label: 'Status' },
    /** Client path that shows the record. */
    noti_goto: { type: 'text', label: 'Path' },
    ...stamps('noti_'),
  },
  display: ['noti_desc'],
  indexes: [['noti_type', 'noti_refid']],
  writers: 'calls',
}

/** One receiver, and what he did with it. */
export const notificationTarget: Table = {
  entity: 'NotificationTarget',
  table: 'notification_target',
  prefix: 'noti_target_',
  key: ['noti_target_id'],
  columns: {
    noti_target_id: { type: 'serial' },
    noti_event_id: { type: 'reference', to: 'NotificationEvent', label: 'Notification', required: true, index: true },
    noti_user_no: { type: 'reference', to: 'User', label: 'User', required: true },
    noti_read: { type: 'flag', label: 'Read' },
    noti_clicked: { type: 'flag', label: 'Opened' },
    noti_cleared: { type: 'flag', label: 'Cleared' },
  },
  display: ['noti_target_id'],
  indexes: [['noti_user_no', 'noti_cleared', 'noti_read']],
  writers: 'calls',
}

/** A message to users, departments or roles; to everybody when it names none. */
export const broadCastMsg: Table = {
  entity: 'BroadCastMsg',
  title: 'Broadcast Message',
  table: 'broadcast_msg',
  prefix: 'msg_',
  key: ['msg_id'],
  columns: {
    msg_id: { type: 'serial' },
    msg_title: { type: 'text', required: true },
    msg_message: { type: 'html' },
    msg_sender: { type: 'reference', to: 'User' },
    msg_receiver: { type: 'references', to: 'User', label: 'Receivers' },
    msg_receiver_department: { type: 'references', to: 'Department', label: 'Departments' },
    msg_receiver_role: { type: 'references', to: 'Role', label: 'Roles' },
    msg_startdate: { type: 'date', label: 'Date From' },
    msg_enddate: { type: 'date', notBefore: 'msg_startdate', label: 'Date To' },
    ...stamps('msg_'),
  },
  display: ['msg_title'],
  writers: 'administrators',
}
