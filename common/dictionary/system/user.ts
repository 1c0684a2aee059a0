import { activationMail } from '../../rules/activationMail.ts'
import { signInState } from '../../rules/signInState.ts'
import { stampNames, stamps } from '../columns.ts'
import type { Table } from '../table.ts'

export const user: Table = {
  entity: 'User',
  table: 'usermst',
  prefix: 'user_',
  key: ['user_no'],
  columns: {
    user_no: { type: 'serial', label: 'No.' },
    user_login: { type: 'code', size: 100, required: true, quick: true },
    user_login_name: { type: 'text', label: 'Display Name', required: true, quick: true },
    user_password: { type: 'secret' },
    user_email: { type: 'email', required: true, quick: true },
    user_email_confirm: { type: 'flag', label: 'Email Confirmed', readOnly: true },
    user_activation_mail: {
      type: 'choice',
      choices: [
        [activationMail.waiting, 'Not sent'],
        [activationMail.refused, 'Could not be sent'],
        [activationMail.sent, 'Sent'],
        [activationMail.kept, 'Waiting to be sent'],
      ],
      initial: activationMail.waiting,
      label: 'Activation E-mail',
      readOnly: true,
    },
    /** A changed address, until its owner has confirmed it. */
    user_new_email: { type: 'email', label: 'Email to Be Confirmed', readOnly: true },
    user_emp_id: { type: 'reference', to: 'Employee', label: 'Employee', only: { emp_active: 1 }, quick: true, index: true },
    /** Whose account it was before: whoever is taken out of it still knows its password. */
    user_last_emp_id: { type: 'reference', to: 'Employee', label: 'Last Employee', readOnly: true, keeps: false },
    /** Saving a user writes these into the map of roles and users, which decides the rights. */
    user_roles: { type: 'references', to: 'Role', quick: true },
    user_active: { type: 'flag', initial: 1, quick: true },
    /** Worked out whenever it is read: the day on which somebody leaves may be over since. */
    user_sign_in: {
      type: 'choice',
      choices: [
        [signInState.open, 'Allowed'],
        [signInState.userInactive, 'Inactive user'],
        [signInState.employeeInactive, 'Inactive employee'],
        [signInState.employeeLeft, 'Employee has left'],
      ],
      initial: signInState.open,
      label: 'Sign-in',
      readOnly: true,
    },
    user_hphone: { type: 'phone', label: 'Mobile Phone' },
    user_device: { type: 'text', label: 'Phone Serial', readOnly: true, index: true },
    user_device_name: { type: 'text', label: 'Phone Name', readOnly: true },
    /** Compared with the limit of company setting 1; unlocking sets it back and releases the phone. */
    user_device_changed: { type: 'integer', label: 'Phone Changes', initial: 0, readOnly: true },
    ...stamps('user_'),
  },
  groups: {
    General: ['user_login', 'user_login_name', 'user_email', 'user_emp_id', 'user_roles', 'user_active', 'user_sign_in'],
    Phone: ['user_hphone', 'user_device_name', 'user_device', 'user_device_changed'],
    System: ['user_no', 'user_activation_mail', 'user_email_confirm', 'user_new_email', ...stampNames('user_')],
  },
  list: [
    'user_login',
    'user_login_name',
    'user_email',
    'user_emp_id',
    'user_roles',
    'user_sign_in',
    'user_activation_mail',
    'user_email_confirm',
    'user_active',
  ],
  rowButtons: {
    user_confirm_activation: 'sendemail',
    user_reset_password: 'resetpass',
    user_unlock_device: 'unlock',
  },
  search: ['user_login', 'user_login_name', 'user_email', 'user_emp_id', 'user_roles', 'user_activation_mail', 'user_active', 'user_sign_in'],
  display: ['user_login', 'user_login_name'],
  listers: ['/SetupUtilities/UserSetup/UserByBranchListing', '/SetupUtilities/UserSetup/UserByDepartmentListing'],
  editors: ['/SetupUtilities/UserSetup/UserByDepartment'],
}
