import { ExtendedUser } from '../../../common/actions/access/user.ts'
import {
  ApprovalRequest,
  type SeenRequest,
  type StoredRequest,
} from '../../../common/actions/approval/approvalRequest.ts'
import { ExtNotificationEvent } from '../../../common/actions/notifications/notificationEvent.ts'
import { isWaiting } from '../../../common/rules/approvalRequests.ts'
import { askOver } from '../../core/askBetween.ts'
import { events } from '../../core/events.ts'
import { HttpFailure } from '../../core/http.ts'
import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { askAlongside, openScreen } from '../../core/openScreen.ts'
import { EntryId } from '../../core/RequestId.ts'
import { resource, type Row } from '../../core/resource.ts'
import { root } from '../../core/root.ts'
import { redirect } from '../../core/router.ts'
import { t } from '../../core/translations.ts'
import { whileSaving } from '../../core/whileSaving.ts'
import { companyTime } from '../../device/companyTime.ts'
import { today } from '../../forms/dates.ts'
import type { ColumnDefinition, TabDefinition } from '../../forms/definitions.ts'
import { forgetEdits, isEdited } from '../../forms/edits.ts'
import { followToday } from '../../forms/followToday.ts'
import { basePathOf } from '../../forms/entryPaths.ts'
import { spokenFormat } from '../../forms/spokenFormat.ts'
import { markRefused } from '../../forms/validation.ts'
import { ownFields } from './approvalFields.ts'
import { ApprovalScreen } from './ApprovalScreen.ts'
import { checkFields } from './checkFields.ts'
import { approverListings } from './requestListings.ts'

/** One request: its requester makes and deletes it, his approvers decide it. Each kind adds its form and its calls. */
export default abstract class ApprovalTransEntryCtrl extends ApprovalScreen {
  abstract readonly title: string
  /** What its approver reads once he has approved it. */
  protected readonly approvedText: string = 'Document approved'
  readonly isNew = this.context.keys.length === 0
  /** Route of a new request of this kind. */
  readonly baseRoutePath = basePathOf(this.context)
  readonly approvalRequestHeader: Row = {}
  /** The request has arrived, and the form can be shown. */
  isReady = false
  isCreator = true
  isSelfApprove = false
  /** The request is decided, as far as this user is concerned. */
  isApprove = false
  rejectMessages: { message: string; date: string }[] = []
  /** Translation key of why this employee can't make such a request; empty when he can. */
  obstacle = ''
  readonly #requestId = new EntryId(this.baseRoutePath)
  #isCreated = false

  /** The kind's form. */
  protected abstract get fields(): ColumnDefinition[]

  /** What a new request of the kind starts with. */
  protected abstract start(today: string): Row

  /** Reads what a new request offers its employee. */
  protected async readOffers(_employee: number | null, _today: string): Promise<void> {}

  /** Asks the service to approve the request as it is shown. */
  protected abstract sendApproval(seen: SeenRequest): Promise<{ result: boolean }>

  /** Takes a decision back, where the kind offers that. */
  cancel?(): void

  /** A stored request is never edited. Whoever decides on it reads first whose it is, also on a phone. */
  get tabDefs(): TabDefinition[] {
    const colDefs = this.isNew ? this.fields : this.fields.map((one) => ({ ...one, readonly: true }))
    const isApplicant = ({ id }: ColumnDefinition) => id === ownFields.applicant.id
    if (!this.isCreator) colDefs.sort((one, other) => Number(isApplicant(other)) - Number(isApplicant(one)))
    return [{ id: 'General', title: 'General', active: true, colDefs }]
  }

  /** Translation parts of its form. */
  protected get parts(): string[] {
    return ['Approvals']
  }

  protected get number(): number {
    return Number(this.context.params.aprq_no)
  }

  /** What tells the service which form of the request its approver has before him. */
  get seen(): SeenRequest {
    const { aprq_sys_last_mod_date } = this.approvalRequestHeader as Partial<SeenRequest>
    return { aprq_no: this.number, aprq_sys_last_mod_date }
  }

  override get hasChanges(): boolean {
    return isEdited(this)
  }

  override async open(): Promise<void> {
    const coming = askAlongside(() => (this.isNew ? this.#askForNew() : this.askForStored()))
    const opened = await openScreen(this, { part: this.parts, blocks: true })
    if (!opened) return
    this.permission = opened.permission
    await this.attempt(async () => {
      const show = await coming
      show()
      this.isReady = true
    })
    if (!this.isReady && !this.isNew && !this.closed) redirect(this.baseRoutePath)
  }

  /** Shows the stored request as it stands now. */
  async load(): Promise<void> {
    const show = await this.askForStored()
    show()
  }

  /** Reads the stored request, and answers what shows it: that has to wait for the user's right and language. */
  protected async askForStored(): Promise<() => void> {
    const stored = await resource(ApprovalRequest).getRow({ aprq_no: this.number })
    return () => this.#show(stored)
  }

  #show(stored: StoredRequest) {
    if (this.closed) return
    const { header, isCreator, isSelfApprove } = stored
    Object.assign(this.approvalRequestHeader, header, stored.detail[0])
    Object.assign(this, { isCreator, isSelfApprove })
    this.isApprove = !isWaiting(header.aprq_approval_status) || stored.isLevelApproved
    this.rejectMessages = stored.reject.map((one) => ({
      message: one.reject_message,
      date: companyTime.show(one.reject_sys_last_mod_date).format(spokenFormat('MMM D, YYYY')),
    }))
    // An approver who came by the bell goes back to his own list too.
    if (!isCreator) root.pageBack = { path: approverListings[this.baseRoutePath] }
    resource(ExtNotificationEvent)
      .markReadMessage({ noti_type: 'Leave', noti_refid: String(header.aprq_no) })
      .then(() => events.emit('kvNotyPopMessage.togglePopMessageNumber'))
      .catch((failure: unknown) => this.closed || notyHelper.displayError(failure, t))
  }

  async create(): Promise<void> {
    if (this.#isCreated || !checkFields(this.approvalRequestHeader, this.fields) || !this.areFieldsValid()) return
    await this.attempt(async () => {
      const body = await this.prepare()
      if (!body) return
      const { aprq_no } = await whileSaving(() =>
        askOver(body, (sent) => resource(ApprovalRequest).create(sent as never, this.#requestId)),
      ).catch((failure: unknown) => {
        if (failure instanceof HttpFailure) markRefused(this.approvalRequestHeader, failure.data ?? {})
        throw failure
      })
      this.#isCreated = true
      forgetEdits(this)
      if (!this.closed) redirect(`${this.baseRoutePath}/${aprq_no}`)
      this.tell('Record saved.')
    })
  }

  /** What is sent for a new request; nothing when the user has been told why it can't be. */
  protected async prepare(): Promise<{ appRgHeader: Row; appRqDetail: Row[] } | undefined> {
    return { appRgHeader: this.approvalRequestHeader, appRqDetail: [] }
  }

  delete(): void {
    const cancel = () => resource(ApprovalRequest).cancel({ aprq_no: this.number })
    this.askFirst(() => this.leaveAfter(cancel, 'Record deleted.'))
  }

  approve(): Promise<void> {
    return this.attempt(async () => {
      const { result } = await whileSaving(() => this.sendApproval(this.seen)).catch((failure: unknown) =>
        this.#readAgain(failure),
      )
      if (!result) return
      this.tell(this.approvedText)
      await this.load()
    })
  }

  reject(): void {
    root.viewParams = { aprq_no: this.number }
    modalHelper.showModal({
      id: 'ApprovalRejectModal',
      title: 'Approval Rejection Message',
      templateUrl: 'ApprovalRejectModalView',
      controller: 'ApprovalRejectCtrl',
      opener: this,
    })
  }

  /** Goes on to a new request once a call has ended this one. */
  protected async leaveAfter(send: () => Promise<unknown>, text: string): Promise<void> {
    await whileSaving(send).catch((failure: unknown) => this.#readAgain(failure))
    if (!this.closed) redirect(this.baseRoutePath)
    this.tell(text)
  }

  /** A refusal may mean that the request was changed or decided meanwhile. */
  async #readAgain(failure: unknown): Promise<never> {
    await this.load().catch(() => undefined)
    throw failure
  }

  async #askForNew(): Promise<() => void> {
    const date = today()
    const { user_emp_id } = await resource(ExtendedUser).info()
    await this.readOffers(user_emp_id, date)
    return () => {
      const start = { aprq_date: date, aprq_emp_request: user_emp_id, ...this.start(date) }
      Object.assign(this.approvalRequestHeader, start)
      const days = Object.entries(start).flatMap(([field, value]) => (value === date ? [field] : []))
      followToday(this, this.approvalRequestHeader, ...days)
    }
  }
}
