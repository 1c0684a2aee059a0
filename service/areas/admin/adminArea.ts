import { adminResources } from '../../../common/actions/admin/adminResources.ts'
import { defineArea } from '../defineArea.ts'
import { checkoutHandlers, usageHandlers } from './billingHandlers.ts'
import { billingRules } from './bills.ts'
import { exportHandlers } from './exportHandlers.ts'
import { importHandlers } from './importHandlers.ts'
import { logRule } from './logRule.ts'
import { templateHandlers } from './templateHandlers.ts'

/** Export templates, the import of employees, the audit log, and the bills for this service. */
export const adminArea = defineArea({
  resources: adminResources,
  handlers: {
    CheckoutMethod: checkoutHandlers,
    Export: exportHandlers,
    ExtendedCompany: usageHandlers,
    ExtendedEmployee: importHandlers,
    ExtendedQelSetting: {},
    ExtendedTemplateHeader: templateHandlers,
  },
  rules: { AuditHeader: logRule, ...billingRules },
})
