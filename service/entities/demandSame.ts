import type { Table } from '../../common/dictionary/table.ts'
import { foldCode } from '../../common/rules/makeAlike.ts'
import { demandYes } from '../core/ask.ts'
import type { Call, Row } from '../core/call.ts'
import { displayOf } from '../database/schema.ts'
import { changedFields } from './audit.ts'

/**
 * Whoever adds something much like a stored record may open that one, and type over it what is different: its stock or
 * balance and all that was sold would be the new one's, and the old one gone. Of ten new parts that were typed so, one
 * after the other, only the last would be left. Next year's calendar has another code and price, a stamp's second copy
 * another code and photo; their names are the same. Another code alone is a corrected one.
 * Where codes number taxis or market stalls, who comes next keeps the code, and has another name and phone number: he
 * would owe what the former one does. Where they number a shop's hooks, the next article has another name and barcode.
 */
export function demandSame(call: Call, table: Table, after: Row, before: Row): void {
  if (!call.answers) return
  const naming = displayOf(table)
  const changed = changedFields(table, Object.keys(table.columns), before, after).filter(
    (field) => plain(after[field]) !== plain(before[field]),
  )
  const [isRecoded, isRenamed] = naming.map((field) => changed.includes(field))
  const isKnownOtherwise = changed.some(
    (field) =>
      (['phone', 'email'].includes(table.columns[field]!.type) || field === 'prdt_barcode') &&
      before[field] &&
      after[field],
  )
  if (!(isRecoded && changed.length > 1) && !(isRenamed && isKnownOtherwise)) return
  askSame(call, table, after, before)
}

/** Asks whether a record still stands for the same after a change. */
export function askSame(call: Call, table: Table, after: Row, before: Row): void {
  const nameIn = (record: Row) =>
    displayOf(table)
      .map((field) => record[field])
      .join(' : ')
  demandYes(call, 'isSame', isStillIt, { former: nameIn(before), other: nameIn(after) })
}

/** Tidied capitals, blanks and hyphens make nothing new. */
const plain = (value: unknown) => foldCode(JSON.stringify(value ?? ''))

const isStillIt =
  'Is {{other}} still the same as {{former}}? It keeps all that was bought and sold. To add another one, answer "No" and begin with an empty form.'
