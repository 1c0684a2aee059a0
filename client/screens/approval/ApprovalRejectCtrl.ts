/*
 * Sends an approver's reason for rejecting a request to the service. The entry screen that opened
 * the slide has put the request's number in root.viewParams and supplies, through seen, the number
 * and modification date that go out with the message.
 */
import { ApprovalRequest } from '../../../common/actions/approval/approvalRequest.ts'
import { closeModalPage } from '../../core/leaving.ts'
import { modalHelper } from '../../core/modals.ts'
import { resource } from '../../core/resource.ts'
import { root } from '../../core/root.ts'
import { whileSaving } from '../../core/whileSaving.ts'
import { isEdited } from '../../forms/edits.ts'
import { field } from './approvalFields.ts'
import { ApprovalScreen } from './ApprovalScreen.ts'
import type ApprovalTransEntryCtrl from './ApprovalTransEntryCtrl.ts'
import { checkFields } from './checkFields.ts'

/** The slide in which an approver says why he rejects a request. */
export default class ApprovalRejectCtrl extends ApprovalScreen {
  readonly column = field('reject_message', 'Reject Message', {
    type: 'textarea',
    options: { rows: 5 },
    mandatory: true,
  })
  readonly record = { reject_message: '' }

  override get hasChanges(): boolean {
    return isEdited(this)
  }

  async reject(): Promise<void> {
    if (!root.viewParams.aprq_no || !checkFields(this.record, [this.column])) return
    const entry = this.context.opener as ApprovalTransEntryCtrl
    await this.attempt(async () => {
      // What has changed meanwhile is shown behind the slide, which keeps its message.
      const send = () => resource(ApprovalRequest).reject({ ...entry.seen, ...this.record })
      // A failed call loads the entry again, so the next try carries the modification date now
      // stored. A failure of that load is dropped, so that attempt shows the first one.
      await whileSaving(send).catch(async (failure: unknown) => {
        await entry.load().catch(() => undefined)
        throw failure
      })
      // Cleared before the load below: should that fail, the slide stays open, but the guard above
      // stops a second rejection.
      root.viewParams = {}
      this.tell('Doucument rejected')
      await entry.load()
      modalHelper.close(this.context.modalName)
    })
  }

  closeModal(): void {
    closeModalPage(this.context.modalName!)
  }
}
