import { FileUpload } from '../../../common/actions/files/fileUpload.ts'
import { RoleControl } from '../../../common/actions/access/roleControl.ts'
import { HttpFailure } from '../../core/http.ts'
import { notyHelper } from '../../core/notices.ts'
import { root } from '../../core/root.ts'
import { t } from '../../core/translations.ts'
import type { ScreenContext } from '../../core/screen.ts'
import { basePathOf } from '../../forms/entryPaths.ts'
import { momentFormat } from '../../forms/momentFormat.ts'
import { fileBufferService } from '../../device/fileBufferService.ts'
import { resource } from '../../core/resource.ts'
import { saveFile } from '../../device/saveFile.ts'

/** The field that holds a file's path. */
export interface FilePlace {
  context: Pick<ScreenContext, 'path' | 'keys'>
  record: Readonly<Record<string, unknown>>
  table?: string
  field: string
}

/** Where the service finds the record of a file; a new record has no place yet and keeps the path itself. */
function locate({ context, record, table, field }: FilePlace) {
  const keys = context.keys.filter((key) => key in record)
  const isStored = table && keys.length > 0 && keys.length === context.keys.length
  const routePath = basePathOf(context)
  if (!isStored) return { routePath }
  return {
    targetRow: JSON.stringify(Object.fromEntries(keys.map((key) => [key, record[key]]))),
    targetFieldName: field,
    targetTable: table,
    routePath,
  }
}

/** True when the user may change files of the screen. */
export async function mayChangeFiles({ context }: FilePlace): Promise<boolean> {
  try {
    return (await resource(RoleControl).getRoute({ route_path: basePathOf(context) })).data.length > 0
  } catch (failure) {
    if (failure instanceof HttpFailure && failure.status === 404) return false
    throw failure
  }
}

/** Stores a file and answers its path. */
export async function uploadFile(file: File, place: FilePlace): Promise<string> {
  const form = new FormData()
  for (const [name, value] of Object.entries(locate(place))) form.append(name, value)
  form.append('file', file)
  return (await resource(FileUpload).upload(form as never)).filePath
}

/** Hands a stored file to the user. A phone has no list of downloads, so it tells the outcome. */
export async function downloadFile(path: string): Promise<void> {
  const { buffer, mimeType, extension } = await resource(FileUpload).download({ path })
  const saving = saveFile(
    new Blob([new Uint8Array(buffer.data)], { type: mimeType }),
    `document_${momentFormat(new Date(), 'YYYY-MM-DD')}.${extension}`,
  )
  if (!root.isDeviceShell) return saving
  await saving.then(
    () => notyHelper.notify(t('File downloaded'), 'success', { timeout: 1000 }),
    () => notyHelper.notify(t('Error download file'), 'error', { timeout: 1000 }),
  )
}

/** True for files that a page can show. */
export const isPicture = (path: string): boolean => /\.(png|jpe?g|gif|webp)$/i.test(path)

/** Address under which a page shows a stored picture in small. */
export async function fetchThumbnail(path: string): Promise<string> {
  const { buffer, mimeType } = await resource(FileUpload).download({ path, thumbnail: 1 })
  return `data:${mimeType};base64,${fileBufferService.bufferToBase64(buffer.data)}`
}

export const removeFile = (pathFile: string, place: FilePlace): Promise<unknown> =>
  resource(FileUpload).remove({ ...locate(place), pathFile })
