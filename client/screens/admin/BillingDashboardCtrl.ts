/*
 * Loads usage, bills and checkout settings side by side and derives from them what the billing
 * page shows. The amounts are getters over the loaded fields, so they give empty lists or zeros
 * until the answers arrive. Paying turns the same unpaid bills that make up the outstanding amount
 * into a checkout form.
 */
import {
  type Bill,
  type BillInfo,
  type CheckoutConfig,
  CheckoutMethod,
  type CompanyUsages,
  ExtendedCompany,
} from '../../../common/actions/admin/billing.ts'
import { exact, toPlaces, zero } from '../../../common/rules/decimal.ts'
import { owedOf } from '../../../common/rules/owedOf.ts'
import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { askAlongside, openScreen } from '../../core/openScreen.ts'
import { resource } from '../../core/resource.ts'
import { Screen } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import { tryCall } from '../../core/tryCall.ts'
import { userTutorial } from '../../core/tutorial/userTutorial.ts'
import { checkoutMethodService } from './checkoutMethodService.ts'

const checkout = resource(CheckoutMethod)

/** What the company uses of this service and what it owes for it. */
export default class BillingDashboardCtrl extends Screen {
  static refs = ['usages', 'billInfo', 'paypalConfig']
  usages: CompanyUsages | undefined = undefined
  billInfo: BillInfo | undefined = undefined
  /** Null when bills can't be paid here. */
  paypalConfig: CheckoutConfig | null = null

  /** The unpaid bills, the newest first. */
  get productItems(): Bill[] {
    // Before the bills are loaded this destructures an empty object, so the list is empty. A bill
    // without units or with payment status 1 is left out.
    const { currentBill, latestBill, overdueBills } = this.billInfo ?? {}
    return [currentBill, latestBill, ...(overdueBills?.rows ?? [])].filter((bill): bill is Bill =>
      Boolean(bill && bill.cpm_unit > 0 && bill.cpm_payment_status !== 1),
    )
  }

  get outstandingAmount(): number {
    // Added up as decimals and turned into a number only at the end, since adding binary fractions
    // would let cents drift.
    return this.productItems.reduce((sum, bill) => sum.plus(owedOf(bill)), zero).toNumber()
  }

  /** This month's bill may still grow, so it counts only once it is paid. */
  get latestBillAmount(): number {
    const { currentBill, latestBill } = this.billInfo ?? {}
    // A latest bill wins even when its price is 0. Without one, a current bill of 20 counts as 0
    // while unpaid and as 20 once its status is 1.
    return latestBill?.cpm_final_price ?? (currentBill?.cpm_payment_status === 1 ? currentBill.cpm_final_price : 0)
  }

  /** Database and files together, in GB. */
  get usedStorage(): number {
    // Storage comes as several byte counts, which are summed before they are converted.
    const files = Object.values(this.usages?.storage ?? {}).reduce((sum, bytes) => sum + bytes, 0)
    // Each part is rounded to three places before the two are added: 1,500,000,000 bytes of
    // database and 250,000,000 of files give 1.5 + 0.25 = 1.75.
    const toGB = (bytes = 0) => exact(bytes).div(1e9).round(3)
    return toPlaces(toGB(this.usages?.database.size).plus(toGB(files)), 3)
  }

  get canPay(): boolean {
    return Boolean(this.paypalConfig) && this.productItems.length > 0
  }

  override async open(): Promise<void> {
    // What comes is shown, also when another part fails.
    const coming = askAlongside(() =>
      Promise.all([
        resource(ExtendedCompany)
          .getUsages()
          .then(({ usages }) => (this.usages = usages)),
        checkout.getPaypalIPNConfig().then(({ result }) => (this.paypalConfig = result)),
        checkout.getBillInfo().then(({ result }) => (this.billInfo = result)),
      ]),
    )
    // When the page is refused, the answers are not waited for.
    if (!(await openScreen(this, { part: 'BillingDashboard', denied: 'page' }))) return
    // Each answer is stored by its own handler, so a failure caught here takes nothing away from
    // those that succeed.
    await tryCall(() => coming)
    if (!this.closed) await userTutorial.loadNextTutorial()
  }

  pay(): void {
    // This guard is what makes the non-null assertions on the checkout settings below hold.
    if (!this.canPay) return
    const form = checkoutMethodService.prepareData(this.paypalConfig!, this.productItems)
    const isPosted = checkoutMethodService.checkoutPaypal(form, this.paypalConfig!)
    notyHelper.notify(t(isPosted ? 'Please follow the payment steps in the new window.' : 'Something wrong'))
  }

  history(): void {
    modalHelper.showModal({
      id: 'paymentHistoryModal',
      templateUrl: 'billing/PaymentHistoryListModalView',
      opener: this,
    })
  }
}
