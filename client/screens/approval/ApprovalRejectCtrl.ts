import { ApprovalRequest } from '../../../common/actions/approval/approvalRequest.ts'
import { modalHelper } from '../../core/modals.ts'
import { resource } from '../../core/resource.ts'
import { root } from '../../core/root.ts'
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

  async reject(): Promise<void> {
    const aprq_no = root.viewParams.aprq_no as number | undefined
    if (!aprq_no || !checkFields(this.record, [this.column])) return
    await this.attempt(async () => {
      await resource(ApprovalRequest).reject({ aprq_no, ...this.record })
      root.viewParams = {}
      this.tell('Doucument rejected')
      await (this.context.opener as ApprovalTransEntryCtrl).load()
      this.closeModal()
    })
  }

  closeModal(): void {
    modalHelper.close(this.context.modalName)
  }
}
