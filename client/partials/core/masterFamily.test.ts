import { expect, test } from 'vitest'
import { masterFamily } from './masterFamily.ts'

test.each([
  ['AccountEntryCtrl', 'Account'],
  ['core/AccountListingView', 'Account'],
  ['core/BankModalEntryView', 'Bank'],
  ['MOLpayInformationEntryCtrl', 'MOLpayInformation'],
  ['core/BillControlModalEntryView', 'BillControl'],
  ['TokensListingCtrl', 'Tokens'],
  ['hr/EmployeeWithDepartmentModalView', 'Employee'],
  ['ApprovalLeaveRequestEntryCtrl', undefined],
  ['approval/ApprovalRequestEntryView', undefined],
  ['LoginCtrl', undefined],
])('%s belongs to %s', (name, member) => {
  expect(masterFamily(name)?.member).toBe(member)
})
