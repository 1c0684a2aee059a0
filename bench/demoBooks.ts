/*
 * Times the rebuilding of ledger tables from stored bills, inside a transaction that ends by a
 * thrown error. `measureDemoBooks` opens a database of its own on the client's schema, and
 * `keepAnew` empties the tables, gathers the bills and posts them. The seconds leave through an
 * outer variable, because the throw leaves no way to return them.
 */
import { type Bill, postBills } from '../service/areas/ledger/postBills.ts'
import { Database, type Db } from '../service/database/database.ts'
import { sql } from '../service/database/sql.ts'
import { addBooks } from '../service/demo/accounting/addBooks.ts'
import type { Figure } from './measure.ts'
import type { BenchService } from './startService.ts'

/** Seconds that the larger demo company's books take: they are emptied and kept anew, and all that is undone. */
export async function measureDemoBooks(service: BenchService): Promise<Figure[]> {
  let seconds = Number.NaN
  await service.inDatabase(async (client) => {
    const { schema } = (await client.query('select current_schema() as schema')).rows[0]
    const database = new Database({ host: client.host, user: client.user, database: client.database })
    // One error object is made beforehand and compared by identity, so that a real failure in the
    // transaction is still passed on.
    const undone = new Error('Undone')
    await database
      .transaction(schema, async (db) => {
        seconds = await keepAnew(db)
        throw undone
      })
      .catch((error: unknown) => error === undone || Promise.reject(error))
      .finally(() => database.close())
  })
  return [{ name: 'The books of the larger demo company', value: seconds, unit: 's', limit: { most: 3 } }]
}

async function keepAnew(db: Db): Promise<number> {
  await db.run(sql`truncate ledger_header, ledger_detail, debtor_detail, creditor_detail, settlements, merc_movement,
    summary_prdt_movement_by_store, middle_ledger_header, middle_receipt_ack, middle_claim_memo`)
  // The past has no audit marks, and is stored by the fortnight.
  const lots = await db.rows<{ bills: Bill[]; last: string }>(sql`
    select max(hd_trandate) as last, json_agg(json_build_object('header', header, 'lines', (
      select json_agg(line) from bill_detail line
      where (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2)))) as bills
    from bill_header header where hd_match_id is null and hd_active = 1 and hd_sys_add_date is not null
    group by (hd_trandate - '2000-01-01') / 14 order by 1`)
  // The clock starts here, so emptying the tables and reading the bills don't count.
  const start = performance.now()
  // One lot after another, oldest first, as the query sorts them by their last date.
  for (const { bills } of lots) await postBills(db, bills)
  // Needs at least one lot: with no bills, `lots.at(-1)` is undefined and this throws.
  await addBooks(db, lots.at(-1)!.last)
  return (performance.now() - start) / 1000
}
