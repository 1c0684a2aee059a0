/*
 * Cuts the demo company's Staff role down to one screen's route, signs in as staff and calls what
 * that screen reads. All of those paths must answer 200, and four paths of other books must not.
 * The cases share one service and rewrite the same role in its database, so each relies on no
 * other case running at the same time.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { accountingRoutes as routes } from '../../../common/actions/accounting/accountingRoutes.ts'
import { sql } from '../../database/sql.ts'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'

let test: TestService
beforeAll(async () => {
  test = await openTestService()
})
afterAll(() => test.close())

const debtors = 'InventorySelectOptions/Debtor'
const [debtorCodes, creditorCodes] = ['Debtor/Search/Code/', 'Creditor/Search/Code/']
const creditors = 'SelectOptions/Creditor'
const undated = '/undefined'.repeat(7)
const products = ['Product/Search/Code/', 'Store/Search/Code/', 'SelectOptions/Category']

/** All that each screen reads; "+" marks a search. */
const reads: [route: string, paths: string[]][] = [
  [
    routes.cashBook,
    ['Account/CashAccCode/', 'Account/1', 'TaxGroup/1', 'vatOptions/TaxGroup', creditors, '/RefNoStat/Refno/GL/BANK'],
  ],
  [
    routes.incomplete,
    ['+MiddleLedgerHeader/', 'Role/SearchList/middle_ledger_header', 'SelectOptions/Account', creditors],
  ],
  [
    routes.receipt,
    [debtors, 'Account/BankAccCode/', `LedgerDetail/Get/RefnoByMonth/2${undated}?knockOff=1`, 'Debtor/WithTaxGroup/2'],
  ],
  [routes.receipts, ['+MiddleReceiptAck/', 'SelectOptions/Debtor', 'Debtor/WithTaxGroup/2', 'Company/1', '+ListItem/']],
  [routes.claimMemo, [debtors, 'InventorySelectProductOptions/Product', 'MiddleClaimMemo/ReturnTerms/1?cm_debtor=2']],
  [routes.creditNote, [debtors, 'SelectOptions/Reason']],
  [routes.claimMemos, ['ClaimMemoListing/', debtorCodes]],
  [routes.creditNotes, ['DirectRefundListing/', debtorCodes]],
  [routes.Debtor.journal, [debtors, 'DebtorJournalListing/', 'RefnoBatchControl/Refno/AR/AR-INV/AR/INV']],
  [routes.Creditor.journal, [creditorCodes, 'CreditorJournalListing/', '/RefNoStat/Refno/AP/PYM']],
  [routes.Debtor.journals, [debtorCodes, 'DebtorJournalListing/']],
  [routes.Debtor.aging, [debtorCodes, 'Debtor/WithTaxGroup/2', 'Term/1', 'BillHeader/1/AR/INV']],
  [routes.Creditor.aging, [creditorCodes, 'Creditor/Search/no/1', 'InventoryDetail/1/AP/PINV']],
  [routes.Creditor.transactions, [creditors]],
  [routes.Debtor.products, [debtorCodes, ...products]],
  [routes.Creditor.products, [creditorCodes, creditors, ...products]],
]

const refusedOf = async (caller: Caller, paths: string[]) => {
  // The requests run together, but Promise.all keeps their order, so an answer is matched to its
  // path by place. The "+" is cut off before sending.
  const answers = await Promise.all(
    paths.map((path) => (path.startsWith('+') ? caller.post(`/api/${path.slice(1)}`) : caller.get(`/api/${path}`))),
  )
  // Whatever isn't 200 counts as refused, a 404 or 500 too. The path comes back with its "+", as
  // it was listed.
  return paths.filter((_, place) => answers[place]!.status !== 200)
}

it.each(reads)('gives who has %s alone all that it reads, and no other books', async (route, paths) => {
  await test.service.database.transaction(test.service.companies.list('DEMO')[0]!.schema, async (db) => {
    const role = sql`(select role_no from rolemst where role_name1 = 'Staff')`
    // Without this, rights from the case before would remain, and the route wouldn't be held
    // alone.
    await db.run(sql`delete from roleroutemap where role_no = ${role}`)
    // A route_path that routemst doesn't have inserts no row and raises no error; it shows only in
    // the refused reads.
    await db.run(sql`insert into roleroutemap (role_no, route_no, role_permission)
      select ${role}, route_no, '1' from routemst where route_path = ${route}`)
  })
  // Signing in comes after the transaction, so that the session begins with the new rights.
  const staff = await test.signIn('staff')
  const closed = ['+LedgerHeader/', '+DebtorDetail/', '+MiddleClaimMemo/', '+Debtor/Search/DebtorAgingListing']
  // One comparison proves both halves: a refused read would stand before the closed paths, and a
  // closed path that answers would be missing.
  expect(await refusedOf(staff, [...paths, ...closed])).toEqual(closed)
})
