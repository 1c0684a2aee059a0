import { randomUUID } from 'node:crypto'
import { mkdir, readFile, statfs, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { shortenStem } from '../../../common/rules/shortenStem.ts'
import { badRequest } from '../../core/appError.ts'
import type { Call, Service, Session } from '../../core/call.ts'
import { logFault } from '../../core/logFault.ts'
import { sql } from '../../database/sql.ts'
import { placeOf } from '../../entities/dropFile.ts'
import { type FileKind, readKind } from './readKind.ts'
import { workOnPictures } from './workBeside.ts'

/** A picture or document that can be kept. */
export interface CheckedFile extends FileKind {
  /** The name that it came with. */
  name: string
  bytes: Buffer
  /** A picture's small copy. */
  thumbnail?: Uint8Array
}

/** Refuses what is no picture or document. Pictures wait for their turn, so this is done before a transaction. */
export async function checkFile(session: Session, name: string, bytes: Buffer): Promise<CheckedFile> {
  const kind = readKind(name, bytes)
  if (!kind)
    throw badRequest(
      'Only pictures (JPEG, PNG, GIF, WebP) and documents (PDF, Word, Excel, PowerPoint, text, CSV) can be uploaded.',
      ['file'],
    )
  if (!kind.mimeType.startsWith('image/')) return { ...kind, name, bytes }
  return { ...kind, name, bytes, thumbnail: await workOnPictures(session, 'shrinkPicture', bytes) }
}

/** Keeps a file and answers its path, which ends in the name that it came with. */
export async function keepFile({ service, db, session }: Call, file: CheckedFile): Promise<string> {
  const { name, bytes, thumbnail, extension, mimeType } = file
  await demandRoom(service, bytes.length)
  const path = `${session.company.id}/${new Date().toISOString().slice(0, 7)}/${randomUUID()}${endingOf(name)}.${extension}`
  const place = placeOf(service, path)
  await mkdir(dirname(place), { recursive: true })
  // On the disk before its record is, so that a power cut leaves no empty file behind a confirmed upload.
  if (thumbnail) await writeFile(placeOf(service, path, true), thumbnail, { flush: true })
  await writeFile(place, bytes, { flush: true })
  await db.run(
    sql`insert into kestrova.files (path, company_id, user_no, extension, mime_type, size)
      values (${path}, ${session.company.id}, ${session.userNo}, ${extension}, ${mimeType}, ${bytes.length})`,
  )
  return path
}

/** A file's name without its kind and what no disk takes. */
function endingOf(name: string): string {
  const plain = name
    .replace(/\.\w+$/, '')
    .normalize('NFC')
    .replace(/[\p{C}\\/:*?"<>|]+/gu, ' ')
    .trim()
  return plain && `-${shortenStem(plain)}`
}

/** On a full disk the database would stop, for everybody. */
async function demandRoom({ settings }: Service, size: number) {
  const { bavail, bsize } = await statfs(settings.dataDir)
  if (bavail * bsize - size >= settings.keepFreeMb * 2 ** 20) return
  if (Date.now() - lastRefusal > 3_600_000) {
    lastRefusal = Date.now()
    logFault(`Uploads are refused: they would leave less than ${settings.keepFreeMb} MB free in ${settings.dataDir}`)
  }
  throw badRequest('The server has too little room left for files. Please tell your administrator.')
}

/** When an hour's first refusal was told to the log. */
let lastRefusal = 0

/** The bytes of a file. */
export const readStored = (service: Service, { path }: { path: string }): Promise<Buffer> =>
  readFile(placeOf(service, path))

/** A picture's thumbnail as the wire carries it, for a call that has checked the right itself; null without one. */
export async function readThumbnail(call: Call, path: string | null): Promise<{ data: number[] } | null> {
  const bytes = await readThumbnailBytes(call, path)
  return bytes && { data: [...bytes] }
}

/** The same as plain bytes. */
export async function readThumbnailBytes({ service, session }: Call, path: string | null): Promise<Buffer | null> {
  // A column of files can be written as any text.
  if (!path?.startsWith(`${session.company.id}/`) || !/^\d+\/[\d-]+\/[\w-]{36}[^/\\]*\.\w+$/.test(path)) return null
  return readFile(placeOf(service, path, true)).catch(() => null)
}
