import type { AccCashBook } from '../../../common/actions/accounting/accCashBook.ts'
import type { ActionInput } from '../../../common/actions/action.ts'
import { middleLedgerHeader } from '../../../common/dictionary/accounting/ledgerHeader.ts'
import { journalDocumentTypes } from '../../../common/rules/journalDocumentTypes.ts'
import { AppError, notFound } from '../../core/appError.ts'
import type { Call, Row } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { lockBooks } from '../ledger/lockBooks.ts'
import type { PartyLedger } from '../ledger/partyLedgers.ts'
import { readChart } from '../ledger/readChart.ts'
import { composeJournal } from './composeJournal.ts'
import { settleReference } from './counters.ts'
import { readAmount, readParty, readPicture, readTexts, unknown } from './readTyped.ts'
import { savingOf } from './saving.ts'
import { changeKeyed, storeKeyed } from './storeKeyed.ts'

type Sent = ActionInput<typeof AccCashBook.saveDebtorJournal> & { hd_transno?: number }

/** Stores a new journal of a ledger, or changes the one numbered. Answers its key and reference. */
export async function saveJournal(call: Call, ledger: PartyLedger, sent: Sent): Promise<Row[]> {
  const { db } = call
  const type = journalDocumentTypes[ledger].find((known) => known === sent.hd_type2)
  if (!type || sent.hd_type1 !== ledger) throw unknown('hd_type2')
  const typed = {
    hd_type2: type,
    hd_transdate: sent.hd_transdate,
    hd_amount: readAmount(sent.hd_amount, 'hd_amount'),
    hd_has_sst: sent.hd_has_sst ?? 0,
    hd_picture: readPicture(sent.hd_picture, 'hd_picture'),
    ...readTexts(middleLedgerHeader, sent, ['hd_refno1', 'hd_refno2', 'hd_desc1']),
  }
  const [party, chart] = await Promise.all([
    readParty(db, ledger, sent.hd_vat_dbcr, 'hd_vat_dbcr'),
    readChart(db),
    lockBooks(db),
  ])

  const stored = sent.hd_transno === undefined ? undefined : await readChangeable(db, sent.hd_transno, ledger, type)
  const saving = savingOf(call, stored)
  typed.hd_refno1 = stored
    ? typed.hd_refno1 || stored.reference
    : await settleReference(db, ledger, type, saving.accountingDate, {
        typed: typed.hd_refno1,
        mayBePreview: sent.isCustomRefNo1 === 1,
      })
  const journal = composeJournal(chart, { party, typed }, saving)
  if (stored) await changeKeyed(db, middleLedgerHeader, sent.hd_transno!, journal)
  const hd_transno = sent.hd_transno ?? (await storeKeyed(db, middleLedgerHeader, [journal]))[0]
  return [{ hd_transno, hd_type1: ledger, hd_type2: type, hd_refno1: typed.hd_refno1 }]
}

async function readChangeable(db: Db, no: number, ledger: string, type: string) {
  const stored = await db.row<{ hd_active: number; reference: string; added: string; posting: number }>(sql`
    select hd_active, hd_refno1 as reference, hd_sys_add_date as added, hd_posting as posting
    from middle_ledger_header where hd_transno = ${no} and hd_type1 = ${ledger} and hd_type2 = ${type}`)
  if (!stored) throw notFound()
  if (stored.hd_active === 9) throw new AppError(409, 'closed', 'Not allow to save!')
  return stored
}
