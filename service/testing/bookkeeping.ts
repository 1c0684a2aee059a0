import { expect } from 'vitest'
import type { AgingDocumentRow } from '../../common/actions/accounting/reportLedger.ts'
import { todayIn } from '../../common/rules/businessDays.ts'
import { type KnockedOff, writeReserve } from '../../common/rules/knockOff.ts'
import type { Row } from '../core/call.ts'
import type { Answer, Caller } from './openTestService.ts'

/** The demo companies' day. */
export const today = (): string => todayIn('Asia/Kuala_Lumpur')

/** The body of an answer that must have succeeded. */
export async function stored(coming: Promise<Answer>): Promise<any> {
  const { status, body } = await coming
  expect(status, JSON.stringify(body)).toBe(200)
  return body
}

/** The number of the record that a search finds first. */
export const numberOf = async (caller: Caller, entity: string, key: string, search: Row): Promise<number> =>
  (await stored(caller.post(`/api/${entity}/`, search))).data.rows[0][key]

let count = 0

/** A new debtor or creditor on 30 days, with the calls that key his documents. */
export async function addParty(caller: Caller, party: 'Debtor' | 'Creditor', more: Row = {}) {
  const prefix = party === 'Debtor' ? 'dbtr_' : 'crdt_'
  const code = `T-${++count}`
  const term = await numberOf(caller, 'Term', 'term_no', { term_code: '30D' })
  const record = { [`${prefix}code`]: code, [`${prefix}name1`]: `Party ${code}`, [`${prefix}term`]: term, ...more }
  const no: number = (await stored(caller.put(`/api/${party}/`, record)))[`${prefix}no`]
  const open = async (query = ''): Promise<AgingDocumentRow[]> => {
    const path = `/api/LedgerDetail/Get/RefnoByMonth/${no}${'/undefined'.repeat(5)}/true/undefined?knockOff=1${query}`
    return (await stored(caller.get(path))).data.rows
  }
  const keyedBy = (clerk: Caller) => ({
    /** New, or changed when `fields` has its number. */
    journal: (hd_type2: string, hd_amount: string, fields: Row = {}) =>
      clerk.put(`/api/MiddleLedgerHeader/${party}Journal/${fields.hd_transno ? 'Update' : 'New'}`, {
        hd_type1: party === 'Debtor' ? 'AR' : 'AP',
        hd_vat_dbcr: no,
        hd_transdate: today(),
        hd_type2,
        hd_amount,
        ...fields,
      }),
    /** New, or changed when `fields` has its number. By bank transfer unless `kind` is another type's code. */
    receipt: async (ra_receipt_amount: string, knockOff: KnockedOff[] = [], { kind = 'TRF', ...fields }: Row = {}) =>
      clerk.put(`/api/MiddleReceiptAck/${fields.ra_no ? 'Update' : 'Create/New'}`, {
        ra_type: await numberOf(clerk, 'ListItem', 'list_id', { list_type: 'receive_type', list_code: kind }),
        ra_dbcr_no: no,
        ra_receipt_date: today(),
        ra_receipt_amount,
        ra_reserve: writeReserve(knockOff),
        ...fields,
      }),
  })
  return {
    no,
    code,
    open,
    balance: async (): Promise<number> => (await stored(caller.get(`/api/${party}/${no}`)))[`${prefix}balance`],
    ...keyedBy(caller),
    /** The same calls by a colleague. */
    keyedBy,
  }
}
