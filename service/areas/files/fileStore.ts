import { randomUUID } from 'node:crypto'
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { tables } from '../../../common/dictionary/dictionary.ts'
import type { Table } from '../../../common/dictionary/table.ts'
import { badRequest, forbidden, notFound } from '../../core/appError.ts'
import type { Call, Service } from '../../core/call.ts'
import { join as joinSql, name, sql } from '../../database/sql.ts'
import { allOf } from '../../entities/conditions.ts'
import { seenBy } from '../../entities/read.ts'
import { canRead, canWrite } from '../../entities/rights.ts'
import { type FileKind, readKind } from './readKind.ts'

export interface StoredFile extends FileKind {
  path: string
  user_no: number
}

/** Columns that hold paths of files. */
const fileColumns = tables.flatMap((table) =>
  Object.keys(table.columns).flatMap((column) => (table.columns[column]!.type === 'file' ? [{ table, column }] : [])),
)

const thumbnailEnding = '.thumbnail.jpg'

const placeOf = (service: Service, path: string) => join(service.settings.dataDir, 'files', path)

/**
 * Keeps a picture or document under a name of the service's own and answers its path. Large pictures get a thumbnail
 * beside them.
 */
export async function keepFile(
  { service, db, session }: Call,
  name: string,
  bytes: Buffer,
  shrink: (picture: Buffer) => Promise<Buffer> = makeThumbnail,
): Promise<string> {
  const kind = readKind(name, bytes)
  if (!kind) throw badRequest('Only pictures and documents can be uploaded.', ['file'])
  const path = `${session.company.id}/${new Date().toISOString().slice(0, 7)}/${randomUUID()}.${kind.extension}`
  const place = placeOf(service, path)
  await mkdir(dirname(place), { recursive: true })
  if (kind.mimeType.startsWith('image/')) await writeFile(place + thumbnailEnding, await shrink(bytes))
  await writeFile(place, bytes)
  await db.run(
    sql`insert into kestrova.files (path, company_id, user_no, extension, mime_type, size) values (${path}, ${session.company.id}, ${session.userNo}, ${kind.extension}, ${kind.mimeType}, ${bytes.length})`,
  )
  return path
}

async function makeThumbnail(picture: Buffer): Promise<Buffer> {
  const { default: sharp } = await import('sharp')
  return sharp(picture)
    .rotate()
    .resize(300, 300, { fit: 'inside', withoutEnlargement: true })
    .jpeg()
    .toBuffer()
    .catch(() => {
      throw badRequest('Only pictures and documents can be uploaded.', ['file'])
    })
}

/**
 * A file of the company that the user uploaded himself, or that a record holds which he may read; 404 for all others.
 */
export async function findFile(call: Call, path: string): Promise<StoredFile> {
  const { db, session } = call
  const file = await db.row<StoredFile>(
    sql`select path, user_no, extension, mime_type as "mimeType" from kestrova.files where path = ${path} and company_id = ${session.company.id}`,
  )
  if (!file) throw notFound()
  if (file.user_no !== session.userNo && !(await isHeld(call, path, (table) => canRead(session, table), true)))
    throw notFound()
  return file
}

/** A file that records hold goes with the right to change all of them; any other with its uploader. */
export async function demandRemoval(call: Call, { path, user_no }: StoredFile): Promise<void> {
  const canChange = (table: Table, column: string) => canWrite(call.session, table, [column])
  if (await isHeld(call, path, (table, column) => !canChange(table, column))) throw forbidden()
  if (user_no !== call.session.userNo && !(await isHeld(call, path, canChange))) throw forbidden()
}

/** Whether a record holds the file in one of the columns that are meant; with `isSeen` one that the user sees. */
async function isHeld(
  call: Call,
  path: string,
  isMeant: (table: Table, column: string) => boolean,
  isSeen = false,
): Promise<boolean> {
  const holders = fileColumns
    .filter(({ table, column }) => isMeant(table, column))
    .map(({ table, column }) => {
      const where = allOf([sql`${name(column)} = ${path}`, ...(isSeen ? seenBy(call, table) : [])])
      return sql`exists (select from ${name(table.table)} where ${where})`
    })
  const held = holders.length
    ? await call.db.row<{ is_held: boolean }>(sql`select ${joinSql(holders, ' or ')} as is_held`)
    : undefined
  return Boolean(held?.is_held)
}

/** The bytes of a file, or those of a picture's thumbnail. */
export const readStored = (service: Service, { path }: { path: string }, isSmall = false): Promise<Buffer> =>
  readFile(placeOf(service, path) + (isSmall ? thumbnailEnding : ''))

/** A picture's thumbnail as the wire carries it, for a call that has checked the right itself; null without one. */
export async function readThumbnail(call: Call, path: string | null): Promise<{ data: number[] } | null> {
  const bytes = await readThumbnailBytes(call, path)
  return bytes && { data: [...bytes] }
}

/** The same as plain bytes. */
export async function readThumbnailBytes({ service, session }: Call, path: string | null): Promise<Buffer | null> {
  // A column of files can be written as any text.
  if (!path?.startsWith(`${session.company.id}/`) || !/^\d+\/[\d-]+\/[\w-]+\.\w+$/.test(path)) return null
  return readFile(placeOf(service, path) + thumbnailEnding).catch(() => null)
}

/** Removes a file once the call has succeeded. */
export async function dropFile({ service, db }: Call, { path }: StoredFile): Promise<void> {
  await db.run(sql`delete from kestrova.files where path = ${path}`)
  const places = ['', thumbnailEnding].map((ending) => placeOf(service, path) + ending)
  db.afterCommit(
    () =>
      void Promise.all(places.map((place) => rm(place, { force: true }))).catch((error: Error) =>
        console.error('A file could not be removed:', error.message),
      ),
  )
}
