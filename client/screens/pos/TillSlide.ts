import { modalHelper } from '../../core/modals.ts'
import { Screen } from '../../core/screen.ts'
import type MobilePosEntryCtrl from './MobilePosEntryCtrl.ts'

/** A slide over the selling screen. */
export abstract class TillSlide extends Screen {
  get till(): MobilePosEntryCtrl {
    return this.context.opener as MobilePosEntryCtrl
  }

  /** Closes the slide. */
  cancel(): void {
    if (!this.closed) modalHelper.close(this.context.modalName)
  }
}
