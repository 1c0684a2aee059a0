import type { ScreenContext } from '../../../core/screen.ts'
import MasterEntryCtrl from '../../masterdata/MasterEntryCtrl.ts'

/** A holiday: of days that are over it is asked whether they go back to whoever had them. */
export default class HolidayEntryCtrl extends MasterEntryCtrl {
  constructor(context: ScreenContext) {
    super(context, 'Holiday')
  }

  protected override get mayBeAsked(): boolean {
    return true
  }
}
