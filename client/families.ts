import type { FamilyMatcher } from './core/registry.ts'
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
export const families: readonly FamilyMatcher[] = [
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
