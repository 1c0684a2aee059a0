import { ApprovalList, type BillRequest } from '../../../common/actions/sales/approvalList.ts'
import { notyHelper } from '../../core/notices.ts'
import { askAlongside, openScreen } from '../../core/openScreen.ts'
import { resource } from '../../core/resource.ts'
import { Screen } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import { whileSaving } from '../../core/whileSaving.ts'

const requests = resource(ApprovalList)

/** Lets the office decide on the orders and invoices that wait: all of them, or the one that the address names. */
export default class ApprovalRequestCtrl extends Screen {
  static refs = ['requestList']
  /** Nothing until they have arrived. */
  requestList: readonly BillRequest[] | undefined = undefined
  mayDecide = false

  override async open(): Promise<void> {
    const coming = askAlongside(() => this.#fetch())
    const opened = await openScreen(this, { part: 'SalesDocument' })
    if (!opened) return
    this.mayDecide = opened.permission !== '1'
    this.requestList = await whileLoading(() => coming)
  }

  approve(req_no: number): Promise<void> {
    return this.#decide(() => requests.updateApproveStatus({ req_no }), 'Approved the request!')
  }

  deny(req_no: number): Promise<void> {
    return this.#decide(() => requests.updateDenyStatus({ req_no }), 'Denied the request!')
  }

  /** The service says so when somebody else was quicker. Either way the list is asked for again. */
  #decide(send: () => Promise<unknown>, done: string) {
    const tell = (failure: unknown) => notyHelper.displayError(failure, t)
    return whileLoading(async () => {
      await whileSaving(send).then(() => notyHelper.notify(t(done), 'success'), tell)
      this.requestList = await this.#fetch()
    }).catch(tell)
  }

  async #fetch() {
    const { req_no } = this.context.params
    return (await (req_no ? requests.getApproval({ req_no: Number(req_no) }) : requests.getApprovalList())).data
  }
}
