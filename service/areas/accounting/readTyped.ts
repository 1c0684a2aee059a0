import type { Table } from '../../../common/dictionary/table.ts'
import { exact, toCents, toPlaces } from '../../../common/rules/decimal.ts'
import { badRequest } from '../../core/appError.ts'
import type { Db } from '../../database/database.ts'
import { parse } from '../../entities/conditions.ts'
import { readKind } from '../files/readKind.ts'
import type { PartyLedger } from '../ledger/partyLedgers.ts'
import { type Party, readParties } from '../ledger/partyPosting.ts'

/** A typed number; 400 when it is none. */
export function readNumber(text: string | null | undefined, field: string) {
  if (!/^\s*-?(\d{1,12}(\.\d*)?|\.\d+)\s*$/.test(text ?? ''))
    throw badRequest('Amount is not in correct format', [field])
  return exact(text)
}

/** A typed amount of whole cents, other than 0 unless that `mayBeZero`; else 400. */
export function readAmount(text: string | null | undefined, field: string, mayBeZero = false): number {
  const amount = readNumber(text, field)
  if (!toCents(amount).eq(amount)) throw badRequest('Amount is not in correct format, only 2 decimal allowed', [field])
  if (amount.eq(0) && !mayBeZero) throw badRequest('Please key amount to proceed!', [field])
  return toPlaces(amount, 2)
}

/** A picture as its data address, or none; 400 when its bytes are no image. */
export function readPicture(sent: unknown, field: string): string | null {
  if (!sent) return null
  const [, encoded] = /^data:image\/(?:png|jpe?g|gif|webp);base64,([\w+/]+={0,2})$/i.exec(sent as string) ?? []
  const kind = encoded && encoded.length < 5_000_000 && readKind('', Buffer.from(encoded.slice(0, 64), 'base64'))
  if (!kind || !kind.mimeType.startsWith('image/')) throw badRequest('The attachment is not a picture.', [field])
  return sent as string
}

/** Some typed texts, the missing ones empty; 400 for one that its column can't hold. */
export const readTexts = <Field extends string>(
  table: Table,
  sent: Partial<Record<NoInfer<Field>, string | null>>,
  fields: readonly Field[],
) =>
  Object.fromEntries(fields.map((field) => [field, parse(table, field, sent[field]?.trim() ?? '')])) as Record<
    Field,
    string
  >

/** The party that a document names; 400 when there is none. */
export async function readParty(db: Db, ledger: PartyLedger, no: number, field: string): Promise<Party> {
  const [party] = await readParties(db, ledger, no)
  if (!party) throw unknown(field)
  return party
}

/** The refusal of a field that names nothing that it may name. */
export const unknown = (field: string) => badRequest('{{fields}} names a record that does not exist.', [field])
