/*
 * Uploads a chosen spreadsheet of plans and keeps the answer, with what was created and what was
 * in error, for the screen to show.
 */
import type { ScheduleImportError } from '../../../../common/actions/attendance/schedules/scheduleRows.ts'
import type { Noticed } from '../../../../common/actions/replies.ts'
import { ExtendedWorkSchedule } from '../../../../common/actions/attendance/schedules/workSchedule.ts'
import { HttpFailure } from '../../../core/http.ts'
import { notyHelper } from '../../../core/notices.ts'
import { call } from '../../../core/resource.ts'
import { tellNotice } from '../../../core/tellNotice.ts'
import { t } from '../../../core/translations.ts'
import { PlanningScreen } from './PlanningScreen.ts'

interface ScheduleImportAnswer extends Noticed {
  created: unknown[]
  error: ScheduleImportError[]
}

/** Takes plans from a spreadsheet. */
export default class WorkScheduleImportCtrl extends PlanningScreen {
  static refs = ['file', 'imported']
  file: File | undefined = undefined
  /** The answer to the last upload. */
  imported: ScheduleImportAnswer | undefined = undefined

  override async open(): Promise<void> {
    await this.enter('path')
  }

  prepareUpload(file: File | null): void {
    // Null, when no file was picked, leaves the earlier choice in place.
    if (file) this.file = file
  }

  async upload(): Promise<void> {
    const form = new FormData()
    // A file must have been chosen before; nothing here checks it.
    form.append('excel', this.file!)
    // Cleared before the request goes out, so even after a failure a file has to be chosen again.
    this.file = undefined
    const isAnswered = await this.attempt(async () => {
      this.imported = (await call(ExtendedWorkSchedule.importWorkSchedule, form)) as ScheduleImportAnswer
    })
    // A failed upload also removes the answer of the one before, which would otherwise pass for
    // its result.
    if (!isAnswered) this.imported = undefined
    else if (!this.closed) tellNotice(this.imported!)
  }

  protected override tell(failure: unknown): void {
    // In this screen status 400 is told as a wrong file format; other failures are told the usual
    // way.
    if (failure instanceof HttpFailure && failure.status === 400) notyHelper.notify(t('Wrong Format Excel'), 'error')
    else super.tell(failure)
  }
}
