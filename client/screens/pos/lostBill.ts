import { PosSaveBill } from '../../../common/actions/pos/posSaveBill.ts'
import { HttpFailure, isUnreachable } from '../../core/http.ts'
import { notyHelper } from '../../core/notices.ts'
import { RequestId } from '../../core/RequestId.ts'
import { resource } from '../../core/resource.ts'
import { t } from '../../core/translations.ts'
import { showMoney } from './tillFigures.ts'
import { askWhether } from './tillNotices.ts'

const place = 'lostBill'

/** The bill's request and total; `isTold` once it was found stored and the cashier has been told. */
type Lost = readonly [key?: string, total?: number, isTold?: boolean]

/**
 * The bill that was sent and has had no answer yet, and so may be stored. It outlasts the screen and a reload of the
 * page: a cashier who gives it up would ring it up anew.
 */
export const lostBill = {
  note: (id: RequestId, total: number): void => write(id.value, total),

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
    const [key, total, isTold] = read()
    if (!key || isTold || key === current.value) return false
    const isFound = await isStored(key)
    if (!isFound) lostBill.forget()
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
    return isFound
  },
}

/** A bill without lines is always refused: under the key of a stored one as "saved_before". */
async function isStored(key: string) {
  const nothing = {
    billHeader: { hd_trandate: '2000-01-01' },
    billDetail: [],
    pymtDetail: { pymt_cashreg_id: 0, pymt_type: 0, pymt_bil_amount: 0 },
  }
  const refusal = await resource(PosSaveBill)
    .create(nothing, Object.assign(new RequestId(), { value: key }))
    .catch((failure: unknown) => failure)
  if (isUnreachable(refusal)) throw refusal
  return refusal instanceof HttpFailure && refusal.data?.error === 'saved_before'
}

const read = (): Lost => JSON.parse(sessionStorage.getItem(place) ?? '[]')
const write = (...lost: Lost) => sessionStorage.setItem(place, JSON.stringify(lost))
