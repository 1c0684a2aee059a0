import { InventSalesOrder } from '../../../common/actions/sales/inventSalesOrder.ts'
import { KestrovaAPIChecking } from '../../../common/actions/sales/kestrovaAPIChecking.ts'
import { arePricesKept } from '../../../common/rules/arePricesKept.ts'
import type { SalesDocumentLine } from '../../../common/rules/documentLine.ts'
import { sortAsStored, writeLines } from '../../../common/rules/storedLines.ts'
import { sumNeeded } from '../../../common/rules/sumQuantities.ts'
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

type Rows = readonly SalesDocumentLine[]

/**
 * Asks the service about one of a document's `rows` that is new or sold otherwise than before: whether there is enough of
 * its product, and whether it costs enough. What the save would let pass isn't asked for.
 */
export async function findTroubles(basis: LineBasis, line: SalesDocumentLine, rows: Rows): Promise<Trouble[]> {
  // The rest of a long document has no part in it, and takes long to write.
  const alike = rows.filter(({ prdt_no }) => prdt_no === line.prdt_no)
  return (await Promise.all([findShortage(basis, line, alike), findLowPrice(basis, line, alike)])).flat()
}

async function findShortage(basis: LineBasis, line: SalesDocumentLine, rows: Rows): Promise<Trouble[]> {
  const { kind, header, settings, stored, storedLines } = basis
  const sent = writeLines(rows, settings).map((row) => ({ ...row, dt_amount: row.promotion_price }))
  const wanted = sumNeeded(sent).get(line.prdt_no) ?? 0
  // What the document had before needs no more stock, however much is sold of it elsewhere.
  if (!kind.hasStock || wanted <= (sumNeeded(storedLines).get(line.prdt_no) ?? 0)) return []
  const { hd_type2 } = header
  const { stock_balance } = (
    await checks.prdtStockBalance({
      product_no: line.prdt_no,
      hd_transno: stored?.hd_transno,
      hd_type1: stored?.hd_type1,
      hd_type2,
    })
  ).body
  const store_balance = stock_balance[line.prdt_no]
  if (store_balance === undefined) return []
  const request = {
    store_balance,
    bil_qty: wanted,
    bil_type: hd_type2,
    doc_type: kind.doc,
  }
  const { status, Error: text } = (await checks.checkOutOfStock(request)).body
  return status === 1 ? [toTrouble(line, text)] : []
}

/** What the troubles say; lines of one product say the same. */
export const readTroubles = (troubles: readonly Trouble[]): string[] => [...new Set(troubles.map(({ text }) => text))]

/** Troubles stay on screen until the user has read them. */
export function tellTroubles(troubles: readonly Trouble[]): void {
  if (!troubles.length) return
  const text = readTroubles(troubles).join(' ')
  notyHelper.notify(text, 'warning', { timeout: false, buttons: [{ text: t('Ok'), press: () => undefined }] })
}

async function findLowPrice(basis: LineBasis, line: SalesDocumentLine, rows: Rows): Promise<Trouble[]> {
  const { kind, settings, header, day, debtor, storedLines } = basis
  const { prdt_no, unit_price, repk_no, foc } = line
  if (!settings.hasMinimumPrice || !prdt_no || foc || !debtor) return []
  if (arePricesKept(writeLines(rows, settings), storedLines)[sortAsStored(rows).indexOf(line)]) return []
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
