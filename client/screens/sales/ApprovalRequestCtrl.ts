import { ApprovalList, type BillRequest } from '../../../common/actions/sales/approvalList.ts'
import { askOver } from '../../core/askBetween.ts'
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

  /** Whoever comes back to the page hours later reads what has come in since, below what he had. */
  async renew(): Promise<void> {
    const present = await this.#fetch().catch(() => undefined)
    if (present && this.requestList) this.requestList = keepPlaces(this.requestList, present)
  }

  approve(req_no: number): Promise<void> {
    const send = (request: { req_no: number }) => askOver(request, (sent) => requests.updateApproveStatus(sent))
    return this.#decide(req_no, 'APV', send, 'Approved the request!')
  }

  deny(req_no: number): Promise<void> {
    return this.#decide(req_no, 'DNY', requests.updateDenyStatus, 'Denied the request!')
  }

  /** The service says so when somebody else was quicker. Either way the list is asked for again. */
  #decide(req_no: number, status: string, send: typeof requests.updateDenyStatus, done: string) {
    const tell = (failure: unknown) => notyHelper.displayError(failure, t)
    return whileLoading(async () => {
      const decided = await whileSaving(() => send({ req_no })).then(() => req_no, tell)
      if (decided) notyHelper.notify(t(done), 'success')
      // It stays decided, also where the list can't be had.
      this.requestList = this.requestList!.map((one) => (one.req_no === decided ? { ...one, req_status: status } : one))
      const present = await this.#fetch()
      this.requestList = keepPlaces(this.requestList, present)
    }).catch(tell)
  }

  async #fetch() {
    const { req_no } = this.context.params
    return (await (req_no ? requests.getApproval({ req_no: Number(req_no) }) : requests.getApprovalList())).data
  }
}

/**
 * What no longer waits stays where it was until the page is left: whoever goes on to the next while the first is still
 * being decided would hit the one after it.
 */
function keepPlaces(former: readonly BillRequest[], present: readonly BillRequest[]): BillRequest[] {
  const known = new Set(former.map(({ req_no }) => req_no))
  const kept = former.map((one) =>
    one.req_status === 'REQ' ? (present.find(({ req_no }) => req_no === one.req_no) ?? settled(one)) : one,
  )
  return [...kept, ...present.filter(({ req_no }) => !known.has(req_no))]
}

/** Somebody else has decided on it, or its document was changed and asks anew. */
const settled = (one: BillRequest) => ({ ...one, req_status: '' })
