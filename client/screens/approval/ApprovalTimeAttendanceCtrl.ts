import { type BoardPlace, ExtendedTimeAttendance } from '../../../common/actions/approval/timeAttendanceBoard.ts'
import { ExtNotificationEvent } from '../../../common/actions/notifications/notificationEvent.ts'
import type { CheckField } from '../../../common/rules/sheetPairs.ts'
import { events } from '../../core/events.ts'
import { HttpFailure } from '../../core/http.ts'
import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { askAlongside, openScreen } from '../../core/openScreen.ts'
import { resource } from '../../core/resource.ts'
import { t } from '../../core/translations.ts'
import { whileSaving } from '../../core/whileSaving.ts'
import { ApprovalScreen } from './ApprovalScreen.ts'
import { exchangeTimes } from './exchangeTimes.ts'
import { buildCards, lacksHours, type TimeCard } from './timeCard.ts'

const board = resource(ExtendedTimeAttendance)

const outcomes = {
  approve: ['Approve successful!', 'Approve unsuccessful!'],
  deny: ['DENY successful!', 'DENY unsuccessful!'],
} as const

/** The time sheets that wait for an approver, one card at a time. */
export default class ApprovalTimeAttendanceCtrl extends ApprovalScreen {
  cards: TimeCard[] = []
  /** Place of the card on show, from 0. */
  position = 0
  /** A board that could not be loaded isn't an empty one. */
  state: 'opening' | 'loaded' | 'failed' = 'opening'
  isReadOnly = false
  /** Where the page on show begins, and the next. */
  #page: BoardPlace | undefined
  #next: BoardPlace | undefined

  get card(): TimeCard | undefined {
    return this.cards[this.position]
  }

  override async open(): Promise<void> {
    const coming = askAlongside(() => fetchPage(undefined))
    const opened = await openScreen(this, { part: 'ApprovalTimeAttendance' })
    if (!opened) return
    this.isReadOnly = opened.permission === '1'
    await this.attempt(() => this.#showPage(coming))
  }

  /** Tries again after a load has failed. */
  retry(): Promise<void> {
    return this.attempt(() => this.#showPage())
  }

  goTo(position: number): void {
    this.position = Math.max(0, Math.min(position, this.cards.length - 1))
  }

  /** One slot of the card on show was dropped on another. */
  drop(source: CheckField, target: CheckField): void {
    if (source !== target && !exchangeTimes(this.card!, source, target))
      notyHelper.notify(t('These times can not change places.'), 'warning', { modal: false })
  }

  approve(): Promise<void> {
    return this.#approve(this.card!)
  }

  /** Whoever approves many cards in a row may not see that somebody forgot a clock, and so has no hours. */
  async #approve(card: TimeCard, follow = async () => {}) {
    const press = () =>
      this.attempt(async () => {
        await this.#decide('approve', card)
        await follow()
      })
    if (!lacksHours(card)) return press()
    notyHelper.notify(t('A time is missing, so these hours count as 0. Approve all the same?'), 'alert', {
      layout: 'topCenter',
      timeout: false,
      buttons: [
        { text: t('Yes'), press: () => void press() },
        { text: t('No'), isHarmless: true, press: () => void this.attempt(follow) },
      ],
    })
  }

  deny(): void {
    const card = this.card!
    notyHelper.notify(t('Do you want to DENY this record?'), 'alert', {
      layout: 'topCenter',
      buttons: [
        { text: t('Confirm'), danger: true, press: () => void this.attempt(() => this.#decide('deny', card)) },
        { text: t('Cancel'), press: () => undefined },
      ],
    })
  }

  /** The card comes back with the next visit. */
  skip(): Promise<void> {
    return this.attempt(() => this.#keep(this.cards.filter((card) => card !== this.card)))
  }

  edit(): void {
    modalHelper.showModal({
      id: 'editTimeAttendanceModal',
      title: 'Edit Time Attendance',
      templateUrl: 'approval/hr/EditTimeAttendanceModal',
      opener: this,
    })
  }

  /** Approves a card as the slide has edited it. The days beside it may have lost a clock to it. */
  approveEdited(edited: TimeCard): Promise<void> {
    this.cards = this.cards.map((card) => (card.time_id === edited.time_id ? edited : card))
    return this.#approve(edited, () => this.refresh())
  }

  async #decide(type: keyof typeof outcomes, { time_id, time_version, times, hours }: TimeCard) {
    const [success, failed] = outcomes[type]
    try {
      const data = { time_id, time_version, ...times, ...hours }
      const reply = await whileSaving(() => board.approvalTimeAttendance({ type, data }))
      if (!reply.data) return notyHelper.notify(t(failed), 'error')
    } catch (failure) {
      const { status = 0 } = failure instanceof HttpFailure ? failure : {}
      notyHelper.displayError(failure, t, { before: t(failed), type: 'error' })
      return [404, 409].includes(status) ? this.refresh() : undefined
    }
    this.tell(success)
    resource(ExtNotificationEvent)
      .markReadMessage({ noti_type: 'Time Attendance', noti_refid: String(time_id) })
      .then(() => events.emit('kvNotyPopMessage.togglePopMessageNumber'))
      .catch((failure: unknown) => this.closed || notyHelper.displayError(failure, t))
    await this.#keep(this.cards.filter((card) => card.time_id !== time_id))
  }

  /** Cards that were decided elsewhere leave; those whose sheet has changed show it. The others keep their edits. */
  async refresh(): Promise<void> {
    const fresh = new Map((await fetchPage(this.#page)).cards.map((card) => [card.time_id, card]))
    await this.#keep(
      this.cards.flatMap((card) => {
        const stored = fresh.get(card.time_id)
        return stored?.time_version === card.time_version ? card : (stored ?? [])
      }),
    )
  }

  /** When the last card has left, the next page follows. */
  async #keep(cards: TimeCard[]) {
    this.cards = cards
    this.goTo(this.position)
    if (cards.length || !this.#next) return
    this.#page = this.#next
    await this.#showPage()
  }

  async #showPage(coming = fetchPage(this.#page)) {
    this.state = 'opening'
    const { cards, next } = await coming.catch((failure: unknown) => {
      this.state = 'failed'
      throw failure
    })
    Object.assign(this, { cards, position: 0, state: 'loaded' })
    this.#next = next
  }
}

async function fetchPage(place: BoardPlace | undefined) {
  const { data, companyZone, next } = await board.getTimeAttendance({
    asBase64: 1,
    ...place,
  })
  return { cards: buildCards(data, companyZone), next }
}
