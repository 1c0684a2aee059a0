import { codeList } from '../codeList.ts'
import type { Table } from '../table.ts'
import { department } from './department.ts'
import { employee } from './employee.ts'
import { employeeBranchMap } from './employeeBranchMap.ts'
import { employeeCategory } from './employeeCategory.ts'
import { employeeCompany } from './employeeCompany.ts'
import { employeeType } from './employeeType.ts'
import { employeeFace, faceRecognitionRegister, faceWarning } from './faces.ts'
import { holiday } from './holiday.ts'
import { holidayScheme } from './holidayScheme.ts'
import { jobTitle } from './jobTitle.ts'
import { leavePatternAdjustment } from './leavePatternAdjustment.ts'
import { leaveScheme, leaveSchemeItem } from './leaveScheme.ts'
import { personnelLists } from './personnelLists.ts'
import { project } from './project.ts'
import { rawTimeSheet, rawTimeSheetPictures } from './rawTimeSheet.ts'
import { timePattern } from './timePattern.ts'
import { timeSheet, timeSheetPictures } from './timeSheet.ts'
import { weeklyPattern } from './weeklyPattern.ts'
import { workSchedule } from './workSchedule.ts'

export const peopleTables: readonly Table[] = [
  ...personnelLists,
  department,
  employee,
  employeeBranchMap,
  employeeCategory,
  employeeCompany,
  employeeFace,
  employeeType,
  faceRecognitionRegister,
  faceWarning,
  holiday,
  holidayScheme,
  jobTitle,
  leavePatternAdjustment,
  leaveScheme,
  leaveSchemeItem,
  codeList({ entity: 'LeaveType', table: 'thp_leave_type', prefix: 'lt_', key: 'lt_id' }),
  project,
  rawTimeSheet,
  rawTimeSheetPictures,
  timePattern,
  timeSheet,
  timeSheetPictures,
  weeklyPattern,
  workSchedule,
]
