import type { ActionInput, ActionReply } from '../../../common/actions/action.ts'
import { PosSaveBill } from '../../../common/actions/pos/posSaveBill.ts'
import { natures } from '../../../common/rules/tillBill.ts'
import { knownFor } from '../../core/findStored.ts'
import { companyInUse, type HttpFailure } from '../../core/http.ts'
import { notyHelper } from '../../core/notices.ts'
import { RequestId } from '../../core/RequestId.ts'
import { resource } from '../../core/resource.ts'
import * as device from '../../core/store/device.ts'
import { t } from '../../core/translations.ts'
import { whileSaving } from '../../core/whileSaving.ts'
import { companyTime } from '../../device/companyTime.ts'
import { deviceIdentity } from './findSession.ts'
import { showMoney } from './tillFigures.ts'
import { askWhether, tellSaved } from './tillNotices.ts'

/** What was sent, and when, in milliseconds since 1970. */
interface Sent {
  bill: ActionInput<typeof PosSaveBill.create>
  at: number
}

/**
 * The bill's request; the total that was stored and `isTold` once it was found and the cashier has been told. What was
 * sent is kept until he has gone on selling without it.
 */
type Lost = readonly [key?: string, total?: number, isTold?: boolean, sent?: Sent]

/**
 * The bill that was sent and has had no answer yet, and so may be stored. It outlasts screen, sign-in and browser: after
 * a power cut, or once a colleague has taken over, whoever sells next would ring it up anew.
 */
export const lostBill = {
  /** Notes the one that is being sent. Answers false when it turns out to be an earlier one, rung up anew. */
  async note(id: RequestId, bill: Sent['bill']): Promise<boolean> {
    const lost: Lost = [id.value, undefined, undefined, { bill, at: Date.now() }]
    // One step on the device: the next customer waits for each.
    if (await claim(lost)) return true
    if ((await lostBill.settle(id)) || (await isRungUpAgain(bill.pymtDetail.pymt_bil_amount))) return false
    await write(...lost)
    return true
  },

  forget: (): Promise<void> => device.remove(placeOf()).catch(() => {}),

  /**
   * Asks after one that was given up for the bill of `current`. True when it is stored; the cashier is told. On a new page
   * one that isn't can still be saved, into the session that is open by now.
   */
  async settle(current: RequestId, openSession?: number): Promise<boolean> {
    const [key, , isTold, sent] = await read()
    if (!key || isTold || key === current.value) return false
    if (!openSession) await write(key)
    // The stored total: the bill may have been changed between two tries.
    const { hd_amount: total, tpop_nature } = await resource(PosSaveBill).findStored({ key })
    if (total === null) {
      if (sent && openSession) await offer(key, sent, openSession)
      await lostBill.forget()
    } else {
      await write(key, total, true)
      tell('The bill that got no answer was saved. Do not ring it up again.', tellPayment(total, tpop_nature))
    }
    return total !== null
  },
}

/** Its page has ended before the bill arrived, and its customer may have paid and gone: his money lies in the drawer. */
async function offer(key: string, { bill, at }: Sent, pymt_cashreg_id: number): Promise<void> {
  const { pymt_bil_amount, pymt_info2 } = bill.pymtDetail
  const paid = tellPayment(pymt_bil_amount, pymt_info2 ? natures.card : natures.cash)
  // It may have been rung up anew on another device since.
  const told = `${paid}, ${companyTime.show(at).format('DD/MM/YYYY HH:mm')}`
  if (Date.now() - at > knownFor)
    return tell('It is not known whether this was saved. Please check before you enter it anew.', told)
  if (!(await askWhether('The bill that got no answer was not saved. Save it now?', told))) return
  const id = new RequestId(key)
  // The device may have been registered for another counter since.
  const present = { device_id: await deviceIdentity(), pymtDetail: { ...bill.pymtDetail, pymt_cashreg_id } }
  await whileSaving(() => resource(PosSaveBill).create({ ...bill, ...present }, id))
  tellSaved(undefined, paid)
}

const tell = (text: string, large: string) =>
  notyHelper.notify(t(text), 'warning', {
    large,
    layout: 'center',
    timeout: false,
    insists: true,
    buttons: [{ text: t('Ok'), press: () => undefined }],
  })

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
const claim = (bill: Lost): Promise<boolean> =>
  device
    .change<Lost>(placeOf(), (lost) => (lost?.[0] && lost[0] !== bill[0] ? lost : bill))
    .then(
      ([noted]) => noted === bill[0],
      () => true,
    )
const write = (...lost: Lost): Promise<void> => device.write(placeOf(), lost).catch(() => {})
