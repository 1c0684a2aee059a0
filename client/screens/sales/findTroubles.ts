import { InventSalesOrder } from '../../../common/actions/sales/inventSalesOrder.ts'
import { KestrovaAPIChecking } from '../../../common/actions/sales/kestrovaAPIChecking.ts'
import type { SalesDocumentLine } from '../../../common/rules/documentLine.ts'
import { notyHelper } from '../../core/notices.ts'
import { t } from '../../core/translations.ts'
import { resource } from '../../core/resource.ts'
import type { LineBasis } from './LineBasis.ts'

/** Why a line keeps its document from being saved. */
export interface Trouble {
  line: SalesDocumentLine
  text: string
}

const orders = resource(InventSalesOrder)
const checks = resource(KestrovaAPIChecking)

/**
 * Asks the service about a line that is new or sold otherwise than before: whether there is enough of its product, and
 * whether it costs enough.
 */
export async function findTroubles(basis: LineBasis, line: SalesDocumentLine): Promise<Trouble[]> {
  return (await Promise.all([findShortage(basis, line), findLowPrice(basis, line)])).flat()
}

/** Asks whether there is enough of a line's product. */
export async function findShortage({ kind, header, stored }: LineBasis, line: SalesDocumentLine): Promise<Trouble[]> {
  if (!kind.hasStock || !line.prdt_no) return []
  const { hd_transno, hd_type1, hd_type2 } = stored ?? {}
  const { stock_balance } = (
    await checks.prdtStockBalance({ product_no: line.prdt_no, hd_transno, hd_type1, hd_type2 })
  ).body
  const request = {
    store_balance: stock_balance[line.prdt_no] ?? 0,
    bil_qty: line.qty * line.unit_size,
    bil_type: header.hd_type2,
    doc_type: kind.doc,
  }
  const { status, Error: text } = (await checks.checkOutOfStock(request)).body
  return status === 1 ? [toTrouble(line, text)] : []
}

/** Troubles stay on screen until the user has read them. */
export function tellTroubles(troubles: readonly Trouble[]): void {
  if (!troubles.length) return
  const text = troubles.map((trouble) => trouble.text).join(' ')
  notyHelper.notify(text, 'warning', { timeout: false, buttons: [{ text: t('Ok'), press: () => undefined }] })
}

async function findLowPrice(
  { kind, settings, header, day, debtor }: LineBasis,
  line: SalesDocumentLine,
): Promise<Trouble[]> {
  const { prdt_no, unit_price, repk_no, foc } = line
  if (!settings.hasMinimumPrice || !prdt_no || foc || !debtor) return []
  const terms = {
    doc_type: kind.doc,
    bil_type: header.hd_type2,
    debtor_no: debtor.dbtr_no,
    bill_date: day,
  }
  const { over_price_status, Error: text } = (
    await orders.checkPrdtMinPrice({ ...terms, prdt_no, prdt_price: unit_price, repk_no })
  ).body
  return over_price_status === 1 ? [toTrouble(line, text)] : []
}

const toTrouble = (line: SalesDocumentLine, text = '') => ({ line, text: `${line.prdt_code_alone}: ${t(text)}` })
