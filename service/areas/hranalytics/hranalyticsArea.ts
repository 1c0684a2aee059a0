import { hranalyticsResources } from '../../../common/actions/hranalytics/hranalyticsResources.ts'
import { defineArea } from '../defineArea.ts'
import { lookUpHandlers } from './lookUpHandlers.ts'
import { rawClockHandlers } from './rawClockHandlers.ts'
import { scheduleHandlers } from './scheduleHandlers.ts'
import { sheetHandlers } from './sheetHandlers.ts'
import { pictureHandlers, stepHandlers, warningHandlers } from './warningHandlers.ts'

/** Plans and clocks side by side, and the photos that show another face. */
export const hranalyticsArea = defineArea({
  resources: hranalyticsResources,
  handlers: {
    ExtendedEmployee: lookUpHandlers,
    ExtendedFaceWarning: stepHandlers,
    ExtendedRawTimeSheet: pictureHandlers,
    ExtendedTimeSheet: sheetHandlers,
    ExtendedWorkSchedule: scheduleHandlers,
    FaceWarning: warningHandlers,
    ReportTimeSheet: rawClockHandlers,
  },
})
