import { InventSalesOrder } from '../../../common/actions/sales/inventSalesOrder.ts'
import { ReportSalesMan } from '../../../common/actions/sales/reportSalesMan.ts'
import { resource } from '../../core/resource.ts'
import type { DocumentKey, EntryKind } from './entryKinds.ts'
import { readEntrySettings } from './readEntrySettings.ts'

const orders = resource(InventSalesOrder)

export type Opening = Awaited<ReturnType<typeof readOpening>>
export type StoredDocument = NonNullable<Opening['document']>

/** Asks at once for all that an entry screen opens with; with a key, for that stored document too. */
export async function readOpening(kind: EntryKind, key?: DocumentKey) {
  const [settings, { data: types }, { data: salesmen }, document] = await Promise.all([
    readEntrySettings(kind.sortSetting),
    orders.getBillCtrlDocList({ where: kind.types }),
    // Two are enough to know whether the user sells for one alone.
    resource(ReportSalesMan).getRow({ limit: 2 }),
    key && readDocument(kind, key),
  ])
  const ownSalesman = salesmen.length === 1 ? salesmen[0] : undefined
  return { ...settings, types, ownSalesman, hasSalesmen: salesmen.length > 0, document }
}

/** Asks for a stored document with what its lines and its debtor have by now. */
export async function readDocument(kind: EntryKind, key: DocumentKey) {
  const [stored, { data: lines, products }, debtor, isTakenOver] = await Promise.all([
    kind.readHeader(key),
    kind.readLines(key),
    orders.getDebtor({ dbtr_no: key.hd_customer }),
    kind.isTakenOver(key),
  ])
  return { stored, lines, products, debtor, isTakenOver }
}
