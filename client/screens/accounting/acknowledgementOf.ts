/*
 * Gathers what a stored receipt lacks for its acknowledgement and passes all of it to the builder.
 * The receipt is given first and the form later, so the result can serve as a print job; nothing
 * is read before that second call.
 */
import type { StoredReceipt } from '../../../common/actions/accounting/accCashBook.ts'
import { InventSalesOrder } from '../../../common/actions/sales/inventSalesOrder.ts'
import { entityResource, resource } from '../../core/resource.ts'
import { root } from '../../core/root.ts'
import type { BuildJob } from '../../device/printers/generateReceipt.ts'
import { type Acknowledged, buildAcknowledgementReceipt } from './buildAcknowledgementReceipt.ts'
import { readListItems } from './typeSlides.ts'

/** The print job of a stored receipt, with what it says of the company, the debtor and the receive type. */
export const acknowledgementOf = (receipt: StoredReceipt) => async (form: Parameters<BuildJob>[0] | 'pdf') => {
  // The three reads don't depend on each other and run together; if one fails, there is no job.
  const [company, debtor, [type]] = await Promise.all([
    entityResource<Acknowledged['company']>('Company', ['comp_id']).getRow({ comp_id: '1' }),
    resource(InventSalesOrder).getDebtor({ dbtr_no: receipt.ra_dbcr_no }),
    readListItems('receive_type', { list_id: receipt.ra_type }),
  ])
  return buildAcknowledgementReceipt(
    { receipt, company, debtor, typeName: type?.name ?? '-', currency: root.currency },
    form,
  )
}
