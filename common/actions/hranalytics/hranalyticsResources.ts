import { reportedEmployees, ReportTimeSheet, scheduleAnalyses, sheetAnalyses } from './analyses.ts'
import { ExtendedFaceWarning, FaceWarning, warningPictures } from './faceWarnings.ts'

export const hranalyticsResources = {
  ExtendedEmployee: reportedEmployees,
  ExtendedFaceWarning,
  ExtendedRawTimeSheet: warningPictures,
  ExtendedTimeSheet: sheetAnalyses,
  ExtendedWorkSchedule: scheduleAnalyses,
  FaceWarning,
  ReportTimeSheet,
}
