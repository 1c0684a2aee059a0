import type { ActionReply } from '../../../common/actions/action.ts'
import type { PosSaveBill } from '../../../common/actions/pos/posSaveBill.ts'
import { findStored } from '../../core/findStored.ts'
import type { HttpFailure } from '../../core/http.ts'
import { notyHelper } from '../../core/notices.ts'
import type { RequestId } from '../../core/RequestId.ts'
import { t } from '../../core/translations.ts'
import { showMoney } from './tillFigures.ts'
import { askWhether } from './tillNotices.ts'

const place = 'lostBill'

/** The bill's request; the total that was stored and `isTold` once it was found and the cashier has been told. */
type Lost = readonly [key?: string, total?: number, isTold?: boolean]

/**
 * The bill that was sent and has had no answer yet, and so may be stored. It outlasts the screen and a reload of the
 * page: a cashier who gives it up would ring it up anew.
 */
export const lostBill = {
  note: (id: RequestId): void => write(id.value),

  forget: (): void => sessionStorage.removeItem(place),

  /** Whether a bill may be the stored one, rung up anew in spite of the notice. Only the cashier knows. */
  async isRungUpAgain(total: number): Promise<boolean> {
    const [, stored, isTold] = read()
    if (!isTold || stored !== total) return false
    return !(await askWhether(
      'The bill that got no answer had this total too. Is this another sale?',
      showMoney(total),
    ))
  },

  /** Asks after one that was given up for the bill of `current`. True when it is stored; the cashier is told. */
  async tellIfStored(current: RequestId): Promise<boolean> {
    const [key, , isTold] = read()
    if (!key || isTold || key === current.value) return false
    // The stored total: the bill may have been changed between two tries.
    const total = ((await findStored(key)) as Saved | undefined)?.[0].hd_amount
    if (total === undefined) lostBill.forget()
    else {
      write(key, total, true)
      notyHelper.notify(t('The bill that got no answer was saved. Do not ring it up again.'), 'warning', {
        large: showMoney(total),
        layout: 'center',
        timeout: false,
        insists: true,
        buttons: [{ text: t('Ok'), press: () => undefined }],
      })
    }
    return total !== undefined
  },
}

type Saved = ActionReply<typeof PosSaveBill.create>

/** The bill that was stored under the key of a refused one. */
export const savedBill = ({ data }: HttpFailure): Saved | undefined =>
  data?.error === 'saved_before' ? (data.saved as never) : undefined

const read = (): Lost => JSON.parse(sessionStorage.getItem(place) ?? '[]')
const write = (...lost: Lost) => sessionStorage.setItem(place, JSON.stringify(lost))
