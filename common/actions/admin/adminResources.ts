import { CheckoutMethod, ExtendedCompany } from './billing.ts'
import { ExtendedEmployee } from './employeeImport.ts'
import { Export, ExtendedTemplateHeader } from './exportTemplate.ts'

export const adminResources = {
  CheckoutMethod,
  Export,
  ExtendedCompany,
  ExtendedEmployee,
  /** Has no calls beyond the standard ones of the settings. */
  ExtendedQelSetting: {},
  ExtendedTemplateHeader,
}
