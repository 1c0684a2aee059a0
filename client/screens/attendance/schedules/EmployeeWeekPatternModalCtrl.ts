/*
 * Saves the chosen week pattern on the employee whose id came with the view parameters. Once that
 * has succeeded, it confirms, closes itself and hands the id to the generation screen that opened
 * it, which can then carry on with this employee.
 */
import { closeModalPage } from '../../../core/leaving.ts'
import { modalHelper } from '../../../core/modals.ts'
import { notyHelper } from '../../../core/notices.ts'
import { entityResource } from '../../../core/resource.ts'
import { root } from '../../../core/root.ts'
import { t } from '../../../core/translations.ts'
import { whileSaving } from '../../../core/whileSaving.ts'
import { isEdited } from '../../../forms/edits.ts'
import { refuse } from '../../../forms/validation.ts'
import { PlanningScreen } from './PlanningScreen.ts'
import type WorkScheduleGenarateCtrl from './WorkScheduleGenarateCtrl.ts'

/** Gives an employee the week pattern that the generation missed. */
export default class EmployeeWeekPatternModalCtrl extends PlanningScreen {
  values = { emp_id: root.viewParams.emp_id as number, emp_workpattern_day: null as number | null }

  override get hasChanges(): boolean {
    return isEdited(this)
  }

  async updateWeekPattern(): Promise<void> {
    // Null, as the form starts, and 0 both count as blank, and nothing is sent.
    if (!this.values.emp_workpattern_day)
      return refuse(
        this.values,
        'emp_workpattern_day',
        t('{{field}}: cannot be blank!', { field: t('WeeklyPattern') }),
        'error',
      )
    const save = () => whileSaving(() => entityResource('Employee', ['emp_id']).update(this.values))
    // After a failed attempt the modal stays open with the choice intact, and the opener is not
    // called.
    if (!(await this.attempt(save))) return
    notyHelper.notify(t('Work pattern saved.'), 'success')
    modalHelper.close(this.context.modalName)
    await (this.context.opener as WorkScheduleGenarateCtrl).onWeekPatternUpdated(this.values.emp_id)
  }

  closeModalEmployeeWeekPattern(): void {
    closeModalPage(this.context.modalName!)
  }
}
