import { type FamilyMatcher, registerFamily, registerModules } from './core/registry.ts'
import { accountingFamily } from './partials/accounting/accountingFamily.ts'
import { approvalFamily } from './partials/approval/approvalFamily.ts'
import { masterFamily } from './partials/core/masterFamily.ts'
import { catalogueFamily } from './partials/inventory/catalogueFamily.ts'
import { documentFamily } from './partials/inventory/documentFamily.ts'
import { productAndTourFamily } from './partials/reports/productAndTourFamily.ts'
import { tillFamily } from './partials/mobilePOS/tillFamily.ts'
import { reportFamily } from './partials/reports/reportFamily.ts'
import { sampleFamily } from './partials/sample/sampleFamily.ts'

/** Families of screens and pages that are one template and a name each. */
const families: readonly FamilyMatcher[] = [
  masterFamily,
  approvalFamily,
  documentFamily,
  catalogueFamily,
  tillFamily,
  reportFamily,
  productAndTourFamily,
  accountingFamily,
  sampleFamily,
]

// Core gets every page and screen but the login's; each is loaded when it is first needed.
registerModules(
  // The component gallery comes in one piece, through its family: its many parts would tear up the files of all other
  // pages.
  import.meta.glob(['./partials/**/*.tsx', '!**/*.test.tsx', '!**/LoginView.tsx', '!**/sample/**']),
  import.meta.glob(['./screens/**/*Ctrl.ts', '!**/*.test.ts', '!**/LoginCtrl.ts', '!**/sample/**']),
)
for (const family of families) registerFamily(family)
