import { type DocumentHeader, InventSalesOrder } from '../../../common/actions/inventSalesOrder.ts'
import { type StoredLine, writeLines } from '../../../common/rules/storedLines.ts'
import { notyHelper } from '../../core/notices.ts'
import { replace } from '../../core/router.ts'
import { t } from '../../core/translations.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import { toRequest } from '../../forms/toRequest.ts'
import { resource } from '../../resources/resource.ts'
import type DocumentEntryCtrl from './DocumentEntryCtrl.ts'
import type { SentHeader } from './documentKinds.ts'
import { printReceipt, shareReceipt, tellPrintFailure } from './receipts/printReceipt.ts'
import { salesOrderServices } from './salesOrderServices.ts'

/** What follows a save before the next document begins: nothing, its receipt, or the receipt as a PDF. */
export type AfterSave = 'begin' | 'print' | 'share'

/** Stores the document on screen and begins the next one. One whose receipt can't be had stays on screen, as a stored document. */
export async function saveDocument(document: DocumentEntryCtrl, after: AfterSave): Promise<void> {
  if (!isComplete(document)) return
  let saved: [DocumentHeader, StoredLine[]]
  try {
    await agreeToLimit(document)
    saved = await whileLoading(() => store(document))
  } catch (failure) {
    return notyHelper.displayError(failure, t)
  }
  const [header, lines] = saved
  const told = tell(`${header.hd_refno}${t(' Record saved.')}`)
  const { kind, openedAt } = document
  const printed = { style: kind.receipt, header, lines, width: 30 }
  try {
    if (after === 'print') await printReceipt(printed)
    if (after === 'share') await shareReceipt(`${openedAt}_${kind.name}`, printed)
    if (!document.closed) replace(kind.path)
  } catch (failure) {
    // It is saved all the same: the user reads that first.
    await told
    tellPrintFailure(failure)
  }
}

function isComplete({ debtor, header, lines }: DocumentEntryCtrl): boolean {
  const missing = [
    !debtor && 'You need to have debtor selected to proceed!',
    !header.hd_type2 && 'You need to have document type selected to proceed!',
    !lines.rows.length && 'You need to have at least 1 rows to proceed!',
  ].find(Boolean)
  if (missing) notyHelper.notify(t(missing), 'warning')
  return !missing
}

async function store(document: DocumentEntryCtrl): Promise<[DocumentHeader, StoredLine[]]> {
  const { kind, stored, settings } = document
  const header = toRequest(document.header) as SentHeader
  const lines = writeLines(document.lines.rows, settings)
  const saved = await (stored ? kind.update({ ...header, ...keyOf(stored) }, lines) : kind.create(header, lines))
  // From here on it is a stored document, so that nothing can store it twice.
  document.stored = saved[0]
  if (!stored && kind.hasCart) salesOrderServices.clearProductList()
  return saved
}

const keyOf = ({ hd_transno, hd_type1, hd_match_id }: DocumentHeader) => ({ hd_transno, hd_type1, hd_match_id })

/** A document over the debtor's limit waits for an approval; the user reads so before it is stored. */
async function agreeToLimit({ kind, settings, header, stored, totals, debtor }: DocumentEntryCtrl): Promise<void> {
  if (!settings.hasServerChecks) return
  const { body } = await whileLoading(() =>
    resource(InventSalesOrder).checkCreditLimit({
      rate: 1,
      debtor_no: debtor!.dbtr_no,
      bil_date: header.hd_trandate,
      bill_amt: totals.netTotal,
      bil_type: kind.doc,
      doc_type: header.hd_type2,
      transno: stored?.hd_transno ?? 0,
    }),
  )
  if (body.status !== 1) return
  await new Promise<void>((read) =>
    notyHelper.notify(t(body.Error ?? ''), 'warning', { timeout: false, insists: true, buttons: [{ text: t('Ok'), press: read }] }),
  )
}

/** Says that the document is saved. Ends when the user has read it. */
const tell = (text: string) => new Promise<void>((read) => notyHelper.notify(text, 'success', { layout: 'topCenter', modal: false, done: read }))
