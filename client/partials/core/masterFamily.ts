import { masterData } from '../../../common/routes/masterData.ts'
import type { FamilyMatcher } from '../../core/registry.ts'

/** Members without an entry path: one is only listed, the other only added from select lists. */
const members = new Set([...Object.values(masterData).flatMap(Object.keys), 'Tokens', 'BillControl'])

const templates = {
  EntryCtrl: () => import('../../screens/masterdata/MasterEntryCtrl.ts'),
  ListingCtrl: () => import('../../screens/masterdata/MasterListingCtrl.ts'),
  EntryView: () => import('./MasterEntryView.tsx'),
  ListingView: () => import('./MasterListingView.tsx'),
}

/** The page that adds an employee from a user's form, with the departments of whoever is signed in. */
const employeeModal: Record<string, () => Promise<unknown>> = {
  'hr/EmployeeWithDepartmentModalView': templates.EntryView,
  EmployeeWithDepartmentModalCtrl: () => import('../../screens/masterdata/EmployeeEntryWithDepartmentCtrl.ts'),
}

/** The screens and pages of every master-data entity, e.g. "AccountEntryCtrl" and "core/AccountModalEntryView". */
export const masterFamily: FamilyMatcher = (name) => {
  const load = employeeModal[name]
  if (load) return { member: 'Employee', load }
  const [, member = '', template] = /^(?:core\/)?(\w+?)(?:Modal)?((?:Entry|Listing)(?:Ctrl|View))$/.exec(name) ?? []
  return members.has(member) ? { member, load: templates[template as keyof typeof templates] } : undefined
}
