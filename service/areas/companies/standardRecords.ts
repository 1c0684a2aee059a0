import type { Records } from '../../entities/storeRecords.ts'
import { approvalRecords } from './standard/approvals.ts'
import { accountRecords } from './standard/chartOfAccounts.ts'
import { documentTypes } from './standard/documentTypes.ts'
import { exportTemplates } from './standard/exportTemplates.ts'
import { personnelLists } from './standard/personnelLists.ts'
import { regionRecords } from './standard/region.ts'
import { settings } from './standard/settings.ts'
import { tradeLists } from './standard/tradeLists.ts'

/** What every company starts with, in the order of storing. Screens rely on the records with fixed numbers. */
export const standardRecords: readonly Records[] = [
  settings,
  regionRecords,
  ...accountRecords,
  tradeLists,
  documentTypes,
  approvalRecords,
  personnelLists,
  exportTemplates,
]
