import { toJS } from 'mobx'
import {
  ExtendedRawTimeSheet,
  ExtendedTimeAttendance,
  type RawClock,
} from '../../../common/actions/approval/timeAttendanceBoard.ts'
import type { CheckField } from '../../../common/rules/sheetPairs.ts'
import { closeModalPage } from '../../core/leaving.ts'
import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { resource } from '../../core/resource.ts'
import { t } from '../../core/translations.ts'
import { whileSaving } from '../../core/whileSaving.ts'
import { ApprovalScreen } from './ApprovalScreen.ts'
import type ApprovalTimeAttendanceCtrl from './ApprovalTimeAttendanceCtrl.ts'
import { isOutBeforeIn, minuteOf, recalculate } from './timeCard.ts'

/** Pulls clocks of a day and of the days beside it into the slots of a card. Saving approves the card. */
export default class EditTimeAttendanceModalCtrl extends ApprovalScreen {
  readonly #board = this.context.opener as ApprovalTimeAttendanceCtrl
  /** A copy: closing the slide leaves the board's card as it was. */
  readonly card = toJS(this.#board.card!)
  /** Clocks offered as check-ins and as check-outs; nothing until they have arrived. */
  candidates: { start: RawClock[]; end: RawClock[] } | undefined = undefined
  /** A clock that another has replaced in its slot stays on its own sheet. */
  readonly #placed = new Map<CheckField, RawClock>()

  override get hasChanges(): boolean {
    return this.#placed.size > 0
  }

  override async open(): Promise<void> {
    const { time_id } = this.card
    await this.attempt(async () => {
      const { data } = await resource(ExtendedTimeAttendance).getTimeAttendanceById({ time_id })
      this.candidates = { start: data.prevDateData, end: data.nextDateData }
    })
  }

  place(clock: RawClock, slot: CheckField): void {
    this.#placed.set(slot, clock)
    this.card.times[slot] = clock.dateTime
    this.card.known.push(minuteOf(clock))
    recalculate(this.card)
  }

  async save(): Promise<void> {
    const { card } = this
    // The approval would be refused after the clocks have moved.
    if (isOutBeforeIn(card)) return notyHelper.notify(t('The clock-out lies before its clock-in.'), 'warning')
    const { time_id: clock_id, time_version } = card
    const clocks = [...this.#placed.values()].map((clock) => ({ ...clock, clock_id, time_version }))
    await this.attempt(async () => {
      if (clocks.length) {
        const move = () => resource(ExtendedRawTimeSheet).bulkUpdate({ clocks })
        const moved = await whileSaving(move).catch(async (failure: unknown) => {
          await this.#board.refresh().catch(() => undefined)
          throw failure
        })
        // The moves themselves may have changed the other times of the sheet.
        card.time_version = moved[0]!.time_version
      }
      modalHelper.close(this.context.modalName)
      await this.#board.approveEdited(card)
    })
  }

  closeModal(): void {
    closeModalPage(this.context.modalName!)
  }
}
