import { ExtendedDepartment, ExtendedEmployee } from './employee.ts'

export const masterdataResources = {
  ExtendedDepartment,
  ExtendedEmployee,
}
