import { companiesResources } from '../../../common/actions/companies/companiesResources.ts'
import { defineArea } from '../defineArea.ts'
import { companyHandlers } from './companyHandlers.ts'
import { companyRule } from './companyRule.ts'
import { neededRules } from './neededRules.ts'
import { registrationHandlers } from './registrationHandlers.ts'
import { settingRules } from './settingRules.ts'
import { supportHandlers } from './supportHandlers.ts'

/** Registration, the choice of a company, and the support console. */
export const companiesArea = defineArea({
  resources: companiesResources,
  handlers: {
    CompanyRegistration: registrationHandlers,
    ExtendedCompany: companyHandlers,
    SupportResource: supportHandlers,
  },
  rules: {
    ...neededRules,
    GlobalSetting: { ...neededRules.GlobalSetting, ...settingRules.GlobalSetting },
    ListItem: { ...neededRules.ListItem, ...settingRules.ListItem },
    QelSetting: { ...neededRules.QelSetting, ...settingRules.QelSetting },
    Company: companyRule,
  },
})
