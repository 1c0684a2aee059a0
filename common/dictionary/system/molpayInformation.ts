import { stampNames, stamps } from '../columns.ts'
import type { Table } from '../table.ts'

/** The company's account at the payment gateway, which card payments at the till go through. */
export const molpayInformation: Table = {
  entity: 'MOLpayInformation',
  title: 'MOLpayInformation',
  table: 'molpay_information',
  prefix: 'mp_',
  key: ['mp_no'],
  columns: {
    mp_no: { type: 'serial', label: 'No.' },
    mp_username: { type: 'text', label: 'User Name', required: true, quick: true },
    mp_password: { type: 'secret', quick: true },
    mp_merchant_ID: { type: 'text', label: 'Merchant ID', required: true, quick: true },
    mp_app_name: { type: 'text', required: true, quick: true },
    mp_verification_key: { type: 'secret', quick: true },
    ...stamps('mp_'),
  },
  groups: {
    General: ['mp_username', 'mp_password', 'mp_merchant_ID', 'mp_app_name', 'mp_verification_key'],
    System: ['mp_no', ...stampNames('mp_')],
  },
  list: ['mp_no', 'mp_app_name', 'mp_merchant_ID', 'mp_username'],
  search: ['mp_app_name', 'mp_merchant_ID', 'mp_username'],
  display: ['mp_app_name'],
  modules: ['/SetupUtilities/UserSetup/Authorization'],
}
