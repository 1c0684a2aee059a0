import { InventSalesOrder } from '../../../common/actions/inventSalesOrder.ts'
import { KestrovaAPIChecking } from '../../../common/actions/kestrovaAPIChecking.ts'
import { ReportSalesMan } from '../../../common/actions/reportSalesMan.ts'
import { readLines } from '../../../common/rules/storedLines.ts'
import { entityResource, resource } from '../../resources/resource.ts'
import type DocumentEntryCtrl from './DocumentEntryCtrl.ts'
import type { DocumentKey } from './documentKinds.ts'
import { joinAddress, readHeader } from './entryHeader.ts'
import { readEntrySettings } from './readEntrySettings.ts'
import { salesOrderServices } from './salesOrderServices.ts'
import { setSalesman, showDebtor, showDelivery } from './takeDebtor.ts'

const orders = resource(InventSalesOrder)

/** Begins a document of the first type, for the user's own salesman, with what the cart holds. */
export async function beginDocument(document: DocumentEntryCtrl): Promise<void> {
  const { kind, header } = document
  const [{ isSortedByKey: _, ...settings }, { data: types }, { data: salesmen }] = await Promise.all([
    readEntrySettings(kind.sortSetting),
    orders.getBillCtrlDocList({ where: kind.types }),
    resource(ReportSalesMan).getRow(),
  ])
  Object.assign(document, settings)
  header.hd_type2 = types[0]?.bilctrl_name ?? ''
  if (salesmen.length === 1) document.ownSalesman = salesmen[0]!.slmn_no
  await Promise.all([readType(document), setSalesman(document, document.ownSalesman)])
  if (kind.hasCart) await document.lines.import(salesOrderServices.getProducts().filter(({ qty }) => qty))
}

/** Opens the stored document that the address names. */
export async function openDocument(document: DocumentEntryCtrl): Promise<void> {
  const { kind, header, context } = document
  const { hd_transno, hd_type1 = '', hd_type2 = '', hd_customer } = context.params
  const key: DocumentKey = { hd_transno: Number(hd_transno), hd_type1, hd_type2, hd_customer: Number(hd_customer) }
  const [{ isSortedByKey, ...settings }, stored, { data, products }, debtor, isTakenOver] = await Promise.all([
    readEntrySettings(kind.sortSetting),
    kind.readHeader(key),
    kind.readLines(key),
    orders.getDebtor({ dbtr_no: key.hd_customer }),
    kind.isTakenOver(key),
  ])
  Object.assign(document, { ...settings, stored, isTakenOver })
  Object.assign(header, readHeader(stored), { hd_customer: debtor.dbtr_no })
  showDebtor(document, debtor)
  Object.assign(document.texts, { address: joinAddress(stored), phone: stored.hd_o_tel })
  await Promise.all([readType(document), setSalesman(document, stored.hd_salesman), showDelivery(document, stored.hd_delto)])
  const lines = readLines(data, products, { settings: settings.settings, dbtr_price_category: debtor.dbtr_price_category })
  document.lines.open(isSortedByKey ? lines.toSorted((one, other) => (one.dt_sorting ?? '').localeCompare(other.dt_sorting ?? '')) : lines)
}

/** Finds out whether the type of a document gives products their second names, and whether prices can be changed. */
export async function readType(document: DocumentEntryCtrl): Promise<void> {
  const { kind, header, settings } = document
  const key = { bilctrl_doc: kind.doc, bilctrl_name: header.hd_type2 }
  const [{ data }, names] = await Promise.all([
    entityResource<{ bilctrl_desc: string; bilctrl_price_change: number }>('BillControl', []).search(key),
    settings.hasServerChecks ? resource(KestrovaAPIChecking).checkPrdtName2Insert({ doctype: header.hd_type2, billtype: kind.doc }) : undefined,
  ])
  const [type] = data.rows
  header._display_hd_type2 = type?.bilctrl_desc ?? ''
  document.isPriceLocked = Boolean(type?.bilctrl_price_change)
  document.hasSecondNames = names?.data.auto_insert === '1'
}
