import type { Table } from '../table.ts'

/** Passwords that are good once and for minutes. */
export const oneTimePwd: Table = {
  entity: 'OneTimePwd',
  title: 'One-Time Password',
  table: 'one_time_pwd',
  prefix: 'otp_',
  key: ['otp_no'],
  columns: {
    otp_no: { type: 'serial' },
    otp_type: { type: 'reference', to: 'OneTimePwdType' },
    otp_trans_no: { type: 'integer', label: 'Transaction No' },
    otp_user_no: { type: 'reference', to: 'User', label: 'User', required: true, index: true },
    /** Encrypted, since the service centre reads it out to the employee; gone once it is used or has run out. */
    otp_pwd: { type: 'secret' },
    otp_start_date: { type: 'dateTime' },
    otp_expire_date: { type: 'dateTime', label: 'Expiry Date' },
    /** 1 while it can be used. */
    otp_flag: { type: 'flag', initial: 1 },
    /** Wrong entries so far. */
    otp_tries: { type: 'integer', initial: 0 },
  },
  display: ['otp_no'],
  writers: 'calls',
}
