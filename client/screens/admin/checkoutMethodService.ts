import type { Bill, BillReference, CheckoutConfig } from '../../../common/actions/admin/billing.ts'
import { owedOf } from '../../../common/rules/owedOf.ts'

type CartForm = Record<string, string | null>

/** Hands unpaid bills to the checkout, as a cart in a form. */
export const checkoutMethodService = {
  /** The form's fields: one line for each bill, and the reference that tells who pays. */
  prepareData({ merchantId, comp_id }: CheckoutConfig, bills: readonly Bill[]): CartForm {
    const reference: BillReference = {
      comp: comp_id,
      cpm: bills[0]!.cpm_no,
      ccd: bills[0]!.cpm_created_date,
      bills: bills.map(({ cpm_no }) => ({ cpm: cpm_no })),
    }
    const lines = bills.flatMap((bill, place) => [
      [`item_number_${place + 1}`, bill.cpm_prdcode],
      [`item_name_${place + 1}`, `${bill.cpm_prdname}(Bill date: ${bill.cpm_created_date})`],
      // Of a bill that is paid in part only the rest is asked for.
      [`quantity_${place + 1}`, bill.cpm_paid ? '1' : String(bill.cpm_unit)],
      [`amount_${place + 1}`, bill.cpm_paid ? owedOf(bill).toFixed(2) : String(bill.cpm_price_per_unit)],
    ])
    const cart = { cmd: '_cart', business: merchantId, upload: '1', rm: '2', charset: 'utf-8' }
    return { ...cart, ...Object.fromEntries(lines), custom: btoa(JSON.stringify(reference)) }
  },

  /** Posts the fields in a new window; false when that failed. Browsers allow it only straight after a click. */
  checkoutPaypal(fields: CartForm, { urlValidation }: CheckoutConfig): boolean {
    const form = document.createElement('form')
    Object.assign(form, { method: 'post', target: '_blank', action: urlValidation, hidden: true })
    checkoutMethodService._addFormFields(form, fields)
    try {
      document.body.appendChild(form).submit()
      return true
    } catch {
      return false
    } finally {
      form.remove()
    }
  },

  /** Gives a form a hidden input for each field that has a value. */
  _addFormFields(form: HTMLFormElement, fields: CartForm): HTMLFormElement {
    for (const [name, value] of Object.entries(fields))
      if (value !== null) form.append(Object.assign(document.createElement('input'), { type: 'hidden', name, value }))
    return form
  },
}
