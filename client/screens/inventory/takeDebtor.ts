import { type DocumentDebtor, InventSalesOrder } from '../../../common/actions/inventSalesOrder.ts'
import { ReportSalesMan } from '../../../common/actions/reportSalesMan.ts'
import { resource } from '../../resources/resource.ts'
import { type DeliveryAddress, deliveryAddresses, toAddress } from './deliveryAddresses.ts'
import type DocumentEntryCtrl from './DocumentEntryCtrl.ts'
import { copyDebtor, joinAddress } from './entryHeader.ts'

/** Takes over the addresses, terms, salesman and prices of the chosen debtor. */
export async function takeDebtor(document: DocumentEntryCtrl, chosen: number): Promise<void> {
  const { header, settings, lines, ownSalesman } = document
  const debtor = await resource(InventSalesOrder).getDebtor({ dbtr_no: chosen })
  // Somebody else has been chosen meanwhile.
  if (header.hd_customer !== chosen) return
  Object.assign(header, copyDebtor(debtor))
  showDebtor(document, debtor)
  const [delivery] = await Promise.all([showDelivery(document, debtor.dbtr_to_address), setSalesman(document, ownSalesman ?? debtor.dbtr_salesman_no)])
  if (delivery?.dlto_del1) Object.assign(header, toAddress(delivery))
  // Lines from the cart have had no debtor's prices yet.
  if (settings.hasServerChecks) await lines.renew()
}

/** Shows whom a document is for. */
export function showDebtor(document: DocumentEntryCtrl, debtor: DocumentDebtor): void {
  const { dbtr_code, dbtr_name1, dbtr_email, dbtr_off_tel, Term } = debtor
  const address = joinAddress(copyDebtor(debtor))
  document.debtor = debtor
  document.header._display_hd_customer = `${dbtr_code} : ${dbtr_name1}`
  Object.assign(document.texts, { address, email: dbtr_email, phone: dbtr_off_tel, term: Term && `${Term.term_code} : ${Term.term_name1}` })
}

/** Shows where the goods go. */
export async function showDelivery(document: DocumentEntryCtrl, number: number | null): Promise<DeliveryAddress | undefined> {
  const address = number ? await deliveryAddresses.getRow({ dlto_no: number }) : undefined
  document.texts.delivery = address ? joinAddress(toAddress(address)) : null
  return address
}

export async function setSalesman({ header }: DocumentEntryCtrl, number: number | null = null): Promise<void> {
  const found = number ? await resource(ReportSalesMan).getSalesman({ slmn_no: number }) : undefined
  Object.assign(header, { hd_salesman: number, _display_hd_salesman: found?.data[0]?.display_name ?? '' })
}
