/*
 * Takes files in, hands them out and removes them, within the rights of the user who calls. An
 * upload passes two stages: its bytes are checked first, then the file is kept and its path
 * written into the field that the screen names, if any. A removal runs the other way, from the
 * fields to the file. Screens are judged here by the session's rights, files and fields by the
 * functions of the entities.
 */
import { createReadStream } from 'node:fs'
import { access } from 'node:fs/promises'
import type { FileUpload } from '../../../common/actions/files/fileUpload.ts'
import { tableNamed } from '../../../common/dictionary/dictionary.ts'
import { badRequest, forbidden, notFound } from '../../core/appError.ts'
import { Beforehand, type Call, type Handlers, type Row } from '../../core/call.ts'
import { readJson } from '../../core/readJson.ts'
import { Streamed } from '../../core/streamed.ts'
import { dropFile, placeOf } from '../../entities/dropFile.ts'
import { update } from '../../entities/save.ts'
import { demandRemoval, emptyHolders, findFile } from '../../entities/findFile.ts'
import { type CheckedFile, checkFile, keepFile } from './fileStore.ts'
import { readKind } from './readKind.ts'
import { partSize, streamBytes } from './streamBytes.ts'

interface SentFile {
  name: string
  bytes: Buffer
}

interface Target {
  routePath: string
  targetTable?: string | null
  targetFieldName?: string | null
  targetRow?: string | null
}

/**
 * Writes a path into the field that is to hold it, if the screen names one; the user needs the right to change that
 * field.
 */
async function setTarget(call: Call, { targetTable, targetFieldName, targetRow }: Target, path: string | null) {
  if (!targetTable || !targetFieldName || !targetRow) return
  // A sheet shows the pictures of its clocks: it gets this one when the clock does.
  if (targetTable === 'TimeSheet') return
  const table = tableNamed(targetTable)
  if (table?.columns[targetFieldName]?.type !== 'file')
    throw badRequest('There is no such field for files.', ['targetFieldName'])
  let keys: Row
  try {
    // The text null reads as an empty row, so its keys are missing and nothing is written below.
    keys = (readJson(targetRow) ?? {}) as Row
  } catch {
    throw badRequest('The row can not be read.', ['targetRow'])
  }
  // Without a full key the field is left alone, and an upload still answers its path.
  if (table.key.every((key) => keys[key] !== undefined && keys[key] !== null && keys[key] !== ''))
    await update(call, table, keys, { [targetFieldName]: path })
}

function demandScreen({ session }: Call, { routePath }: Target) {
  if (session.rights.get(routePath) !== 'full') throw forbidden()
}

function readPicture(dataUrl: string): SentFile {
  const start = /^data:image\/\w+;base64,/.exec(dataUrl)?.[0]
  // Text that is no picture's data URL becomes an empty buffer, which has no kind and so is
  // refused next.
  const bytes = Buffer.from(start ? dataUrl.slice(start.length) : '', 'base64')
  if (!readKind('', bytes)?.mimeType.startsWith('image/'))
    throw badRequest('Only JPEG, PNG, GIF and WebP pictures can be taken.', ['file'])
  return { name: '', bytes }
}

export const fileHandlers: Handlers<typeof FileUpload> = {
  async upload(call, input) {
    const sent = (input as unknown as { file?: SentFile | string }).file
    // Everyone photographs himself for the clock, whatever screens he has.
    if (typeof sent !== 'string') demandScreen(call, input)
    const file = typeof sent === 'string' ? readPicture(sent) : sent
    if (!Buffer.isBuffer(file?.bytes)) throw badRequest('There is no file.', ['file'])
    // The check may wait its turn for a picture's small copy, so it runs ahead of the transaction
    // that keeps the file.
    return new Beforehand(
      () => checkFile(call.session, file.name ?? '', file.bytes),
      async (later, checked: CheckedFile) => {
        const filePath = await keepFile(later, checked)
        // Only after the file is kept, as a column refuses a path that its writer can't read.
        await setTarget(later, input, filePath)
        return { filePath }
      },
    )
  },

  transfer: (call, input) => fileHandlers.upload(call, input),

  async download(call, { path, thumbnail }) {
    const file = await findFile(call, path)
    const isSmall = Boolean(thumbnail) && file.mimeType.startsWith('image/')
    const place = placeOf(call.service, file.path, isSmall)
    // A stream would report a missing file only once it is being read; asking first turns it into
    // a 404.
    await access(place).catch(() => {
      throw notFound()
    })
    const kind = isSmall
      ? { mimeType: 'image/jpeg', extension: 'jpg' }
      : { mimeType: file.mimeType, extension: file.extension }
    return new Streamed(streamBytes(createReadStream(place, { highWaterMark: partSize }), kind))
  },

  async remove(call, input) {
    demandScreen(call, input)
    const file = await findFile(call, input.pathFile)
    await demandRemoval(call, file)
    // The named field comes first, as it asks for the right to change it: a refusal here leaves
    // the other holders and the file untouched.
    await setTarget(call, input, null)
    await emptyHolders(call, file.path)
    await dropFile(call, file.path)
    return { result: true }
  },

  // The service has one store; the calls of the older cloud store lead to it.
}
