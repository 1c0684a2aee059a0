/*
 * Corrects stock when movements are entered, changed or deleted outside a document. Each row
 * becomes a signed move, and the moves of one call go to the database as a single JSON recordset
 * that `addToStock` counts in, after the books are locked.
 */
import { AppError } from '../../core/appError.ts'
import type { Call, Row } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { addToStock } from './balances.ts'
import { lockBooks } from './lockBooks.ts'

const moveOf = (row: Row, sign: number) => ({
  store: row.move_store_no,
  product: row.move_product_no,
  day: row.move_date,
  quantity: sign * Number(row.move_qty),
})

const count = ({ db }: Call, moves: readonly object[]) =>
  db.run(sql`with moves as (
      select * from json_to_recordset(${JSON.stringify(moves)}::json) as move (store integer, product integer, day date,
        quantity numeric))
    ${addToStock(sql`moves`)}`)

/** A movement without a document, such as opening stock, counts like any other. Those of documents are theirs alone. */
export const movementRule: SavingRule = {
  lock: ({ db }) => lockBooks(db),
  followNew: (call, records) =>
    count(
      call,
      records.map((record) => moveOf(record, 1)),
    ),
  async follow(call, after, before) {
    if (before?.move_posting || before?.move_transno)
      throw new AppError(409, 'in_use', 'This movement belongs to a document. Change the document instead.')
    // A changed row is taken out as it was and put in as it is: 5 corrected to 8 sends -5 and 8,
    // each with its own store, product and day. A deletion sends only the -5.
    await count(call, [...(before ? [moveOf(before, -1)] : []), ...(after ? [moveOf(after, 1)] : [])])
  },
}
