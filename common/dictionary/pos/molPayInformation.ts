import { stamps } from '../columns.ts'
import { grouped } from '../grouped.ts'
import type { Table } from '../table.ts'

/** Account at the payment gateway, for card payments on phones and tablets. */
export const molPayInformation: Table = {
  entity: 'MOLpayInformation',
  title: 'MOLpayInformation',
  table: 'molpay_information',
  prefix: 'mp_',
  key: ['mp_no'],
  ...grouped({
    General: {
      mp_app_name: { type: 'text', required: true, quick: true },
      mp_merchant_ID: { type: 'text', label: 'Merchant ID', required: true, quick: true },
      mp_username: { type: 'text', label: 'User Name', required: true, quick: true },
      mp_password: { type: 'secret', quick: true },
      mp_verification_key: { type: 'secret', quick: true },
      mp_flag: { type: 'flag', initial: 1, quick: true },
    },
    System: { mp_no: { type: 'serial' }, ...stamps('mp_') },
  }),
  list: ['mp_app_name', 'mp_merchant_ID', 'mp_username', 'mp_flag'],
  display: ['mp_app_name'],
  unique: [['mp_merchant_ID', 'mp_app_name']],
}
