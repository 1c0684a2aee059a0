import type { Row } from '../../../core/call.ts'
import { rowsOf } from '../../../entities/rowsOf.ts'
import type { Records } from '../../../entities/storeRecords.ts'

/** Screens offer the types of a class in this order and begin with the first. */
const types = rowsOf(
  'bilctrl_doc bilctrl_type bilctrl_name bilctrl_desc bilctrl_prefix bilctrl_userdefine1 bilctrl_sorting',
  [
    ['AR-ORD', 'S', 'SO', 'Sales Order', 'SO', '', 1],
    ['AR-BIL', 'I', 'INV', 'Tax Invoice', 'IV', 'I', 1],
    ['AR-BIL', 'P', 'POS', 'Point of Sale', 'PS', '', 9],
    ['AP-ORD', 'S', 'PO', 'Purchase Order', 'PO', '', 1],
    ['AP-BIL', 'I', 'PINV', 'Purchase Invoice', 'PI', '', 1],
  ],
).map((type) => ({ ...type, bilctrl_inv_ignorename2: 1 }))

/** Its documents share their keys with those of all types, so its numbers lie far above theirs. */
const temporary: Row = {
  bilctrl_doc: 'TMP',
  bilctrl_type: 'M',
  bilctrl_name: 'TMP',
  bilctrl_desc: 'Temporary',
  bilctrl_prefix: 'TMP',
  bilctrl_cur_no: 900_000_000,
  bilctrl_digit: 9,
}

/**
 * The states of a document type. A document starts in the first of them; one in the state "New" has no number of its
 * own yet.
 */
export const statusesOf = (type1: string, type2: string, codes: readonly string[]): Row[] =>
  codes.map((code, place) => ({
    idocstat_type1: type1,
    idocstat_type2: type2,
    idocstat_code: code,
    idocstat_desc: code === 'New' ? 'Waiting for approval' : 'Counts in stock and figures',
    idocstat_sort: place + 1,
    idocstat_dt_active: code === 'New' ? 0 : 1,
    idocstat_tmp_ref_if_inactive: code === 'New' ? 1 : 0,
    idocstat_post_to_acc: code !== 'New' && type1.endsWith('BIL') ? 1 : 0,
  }))

export const documentTypes: Records = {
  BillControl: [...types, temporary],
  InventoryDocumentStatus: [
    ...statusesOf('AR-ORD', 'SO', ['Confirmed', 'New']),
    ...statusesOf('AR-BIL', 'INV', ['Confirmed', 'New']),
    ...statusesOf('AR-BIL', 'POS', ['Confirmed']),
    ...statusesOf('AP-ORD', 'PO', ['Confirmed', 'New']),
    ...statusesOf('AP-BIL', 'PINV', ['Confirmed', 'New']),
  ],
  RefNoStat: rowsOf('sref_type1 sref_type2', [
    ['GL', 'BANK'],
    ['GL', 'CASH'],
    ['AR', 'INV'],
    ['AR', 'CDN'],
    ['AR', 'REC'],
    ['AP', 'INV'],
    ['AP', 'CDN'],
    ['AP', 'PYM'],
  ]),
}
