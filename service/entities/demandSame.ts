import type { Table } from '../../common/dictionary/table.ts'
import { foldCode } from '../../common/rules/makeAlike.ts'
import { demandYes } from '../core/ask.ts'
import type { Call, Row } from '../core/call.ts'
import { displayOf } from '../database/schema.ts'
import { findUsing } from './demandUnused.ts'

/**
 * Whoever adds something much like a stored record may open that one, and type another code and name over its own: its
 * stock or balance and all that was sold would be the new one's, and the old one gone.
 */
export async function demandSame(call: Call, table: Table, after: Row, before: Row): Promise<void> {
  const fields = displayOf(table)
  if (!call.answers || fields.some((field) => plain(after[field]) === plain(before[field]))) return
  if (!(await findUsing(call, table, before)).length) return
  const nameIn = (record: Row) => fields.map((field) => record[field]).join(' : ')
  demandYes(call, 'isSame', isStillIt, { former: nameIn(before), other: nameIn(after) })
}

/** Tidied capitals, blanks and hyphens make nothing new. */
const plain = (text: unknown) => foldCode(String((text ?? '') as string))

const isStillIt =
  'Is {{other}} still the same as {{former}}? It keeps all that was bought and sold. To add another one, answer "No" and begin with an empty form.'
