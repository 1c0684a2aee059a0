/*
 * Limits the week calendar to the branches for which the signed-in user is returned as manager.
 * The inherited search filters employees by this list, so it starts empty, which hides everyone
 * until the answer arrives, whereas undefined would show all branches.
 */
import { ExtendedEmployeeBranchMap } from '../../../../common/actions/attendance/schedules/plannedEmployees.ts'
import { notyHelper } from '../../../core/notices.ts'
import { resource } from '../../../core/resource.ts'
import { t } from '../../../core/translations.ts'
import FlexibleWorkScheduleCalendarCtrl from './FlexibleWorkScheduleCalendarCtrl.ts'

/** The week calendar for the branches that the user manages. */
export default class FlexibleWorkScheduleCalendarByBranchCtrl extends FlexibleWorkScheduleCalendarCtrl {
  override branches: number[] = []

  override async open(): Promise<void> {
    if (!(await this.enter('page'))) return
    await this.attempt(async () => {
      const { data, message } = await resource(ExtendedEmployeeBranchMap).getBranchManager()
      this.branches = data.map(({ cb_no }) => cb_no)
      if (!data.length && !this.closed) notyHelper.notify(t(message ?? 'You do not manage any branch.'), 'warning')
    })
  }
}
