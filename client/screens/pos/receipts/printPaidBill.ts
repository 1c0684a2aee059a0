/*
 * Gathers what the receipt of a just saved bill tells and hands it to the printing. The form of
 * the receipt comes from generateReceipt, which gets a callback, so company and store are read
 * when that callback runs. Header and lines are taken from the reply to the saving and are not
 * read again.
 */
import type { ActionReply } from '../../../../common/actions/action.ts'
import type { CompanyName, PosSession, StoreAddress } from '../../../../common/actions/pos/posCashReg.ts'
import type { PosSaveBill } from '../../../../common/actions/pos/posSaveBill.ts'
import { readPrinterSettings } from '../../../core/readPrinterSettings.ts'
import { entityResource } from '../../../core/resource.ts'
import { root } from '../../../core/root.ts'
import { generateReceipt } from '../../../device/printers/generateReceipt.ts'
import { showTime } from '../tillFigures.ts'
import { buildBillReceipt, type PosBillReceipt } from './buildBillReceipt.ts'

type PaidBill = ActionReply<typeof PosSaveBill.create>

/** Prints the receipt of a bill that has just been saved. */
export const printPaidBill = (saved: PaidBill, session: PosSession, cardNumber: string): Promise<void> =>
  generateReceipt(readPrinterSettings, async (form) =>
    buildBillReceipt(await readPaidBill(saved, session, cardNumber), form),
  )

/** What that receipt tells. */
export async function readPaidBill(
  [header, lines]: PaidBill,
  { PosCashRegmst: counter, tcr_pos_store_no: st_no, timeZone }: PosSession,
  cardNumber: string,
): Promise<PosBillReceipt> {
  // Neither read needs the other, so they run side by side; if one fails, there is no receipt data
  // at all.
  const [company, store] = await Promise.all([
    readCompany(),
    entityResource<StoreAddress>('Store', ['st_no']).getRow({ st_no }),
  ])
  // Later entries win where names meet: the header over the store, the store over the company, and
  // the fields written out below over all three. Those give the header's amounts and tax type the
  // names that the receipt uses.
  return {
    ...company,
    ...store,
    ...header,
    vat_type: header.hd_vat_type,
    lines,
    cardNumber,
    isReprint: false,
    pymt_received_amt: header.hd_pos_received_amount,
    bil_change: header.hd_pos_change_amount,
    date: showTime(header.hd_sys_last_mod_date, timeZone),
    cr_code: `${counter.cr_code}:${counter.cr_desc}`,
    st_code: `${counter.Store.st_code}:${counter.Store.st_name1}`,
  }
}

/** The company's own record, with the sign of its money. */
export const readCompany = async (): Promise<CompanyName & { currency: string }> => ({
  ...(await entityResource<CompanyName>('Company', ['comp_id']).getRow({ comp_id: 1 })),
  currency: root.currency,
})
