/*
 * Reads the stored lines of one bill together with the company's details and merges them into the
 * data from which `buildBillReceipt` makes a receipt marked as a reprint.
 */
import { PosSaveBill } from '../../../common/actions/pos/posSaveBill.ts'
import { natures } from '../../../common/rules/tillBill.ts'
import { resource } from '../../core/resource.ts'
import { type PosBillReceipt, buildBillReceipt } from './receipts/buildBillReceipt.ts'
import { readCompany } from './receipts/printPaidBill.ts'
import { ReceiptScreen } from './ReceiptScreen.ts'
import { showTime } from './tillFigures.ts'

/** A stored bill as its receipt. */
export default class MobilePosListingDetailCtrl extends ReceiptScreen<PosBillReceipt> {
  protected readonly fileName = '_PosReport'
  protected build = buildBillReceipt

  protected async read(hd_refno: string): Promise<PosBillReceipt | undefined> {
    // Neither request needs the other, so they run at once; if either fails, the whole read
    // rejects.
    const [{ data: lines }, company] = await Promise.all([
      resource(PosSaveBill).GetMobilePosListingDetail({ hd_refno }),
      readCompany(),
    ])
    // The first line supplies the bill's own fields, which win over the company's of the same
    // name; without lines the answer is undefined.
    const [bill] = lines
    return (
      bill && {
        ...company,
        ...bill,
        lines,
        isReprint: true,
        cardNumber: bill.tpop_nature === natures.card ? bill.pymt_info2 : '',
        date: showTime(bill.hd_sys_last_mod_date, bill.timeZone),
      }
    )
  }
}
