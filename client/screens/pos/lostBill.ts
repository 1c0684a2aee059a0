import type { ActionReply } from '../../../common/actions/action.ts'
import { PosSaveBill } from '../../../common/actions/pos/posSaveBill.ts'
import { natures } from '../../../common/rules/tillBill.ts'
import { companyInUse, type HttpFailure } from '../../core/http.ts'
import { notyHelper } from '../../core/notices.ts'
import type { RequestId } from '../../core/RequestId.ts'
import { resource } from '../../core/resource.ts'
import * as device from '../../core/store/device.ts'
import { t } from '../../core/translations.ts'
import { showMoney } from './tillFigures.ts'
import { askWhether } from './tillNotices.ts'

/** The bill's request; the total that was stored and `isTold` once it was found and the cashier has been told. */
type Lost = readonly [key?: string, total?: number, isTold?: boolean]

/**
 * The bill that was sent and has had no answer yet, and so may be stored. It outlasts screen, sign-in and browser: after
 * a power cut, or once a colleague has taken over, whoever sells next would ring it up anew.
 */
export const lostBill = {
  /** Notes the one that is being sent. Answers false when it turns out to be an earlier one, rung up anew. */
  async note(id: RequestId, total: number): Promise<boolean> {
    // One step on the device: the next customer waits for each.
    if (await claim(id.value)) return true
    if ((await lostBill.tellIfStored(id)) || (await isRungUpAgain(total))) return false
    await write(id.value)
    return true
  },

  forget: (): Promise<void> => device.remove(placeOf()).catch(() => {}),

  /** Asks after one that was given up for the bill of `current`. True when it is stored; the cashier is told. */
  async tellIfStored(current: RequestId): Promise<boolean> {
    const [key, , isTold] = await read()
    if (!key || isTold || key === current.value) return false
    // The stored total: the bill may have been changed between two tries.
    const { hd_amount: total, tpop_nature } = await resource(PosSaveBill).findStored({ key })
    if (total === null) await lostBill.forget()
    else {
      await write(key, total, true)
      notyHelper.notify(t('The bill that got no answer was saved. Do not ring it up again.'), 'warning', {
        large: tellPayment(total, tpop_nature),
        layout: 'center',
        timeout: false,
        insists: true,
        buttons: [{ text: t('Ok'), press: () => undefined }],
      })
    }
    return total !== null
  },
}

/** Whether the bill is the stored one, rung up anew in spite of the notice. Only the cashier knows. */
async function isRungUpAgain(total: number): Promise<boolean> {
  const [, stored, isTold] = await read()
  if (!isTold || stored !== total) return false
  return !(await askWhether('The bill that got no answer had this total too. Is this another sale?', showMoney(total)))
}

/** What was paid, and how: meanwhile the customer may have paid in the other way, which the books don't know. */
export const tellPayment = (total: number, nature?: number): string =>
  [showMoney(total), nature && t(nature === natures.card ? 'Credit Card' : 'Cash')].filter(Boolean).join(' · ')

type Saved = ActionReply<typeof PosSaveBill.create>

/** The bill that was stored under the key of a refused one. */
export const savedBill = ({ data }: HttpFailure): Saved | undefined =>
  data?.error === 'saved_before' ? (data.saved as never) : undefined

const placeOf = () => `lostBill ${companyInUse()}`
// A bill that can't be noted is sold all the same.
const read = (): Promise<Lost> =>
  device.read<Lost>(placeOf()).then(
    (lost) => lost ?? [],
    () => [],
  )
/** Notes a bill unless another one is noted. */
const claim = (key: string): Promise<boolean> =>
  device
    .change<Lost>(placeOf(), (lost) => (lost?.[0] ? lost : [key]))
    .then(
      ([noted]) => noted === key,
      () => true,
    )
const write = (...lost: Lost): Promise<void> => device.write(placeOf(), lost).catch(() => {})
