import { masterdataResources } from '../../../common/actions/masterdata/masterdataResources.ts'
import { defineArea } from '../defineArea.ts'
import { departmentRule } from './departmentRule.ts'
import { departmentHandlers, employeeHandlers } from './employeeHandlers.ts'
import { employeeRule } from './employeeRule.ts'
import { referenceRule } from './referenceRule.ts'

/** What master records need beyond the standard actions. */
export const masterdataArea = defineArea({
  resources: masterdataResources,
  handlers: {
    ExtendedDepartment: departmentHandlers,
    ExtendedEmployee: employeeHandlers,
  },
  rules: { Department: departmentRule, Employee: employeeRule, RefNoStat: referenceRule },
})
