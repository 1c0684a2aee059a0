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

type Place = Pick<ScreenContext, 'path' | 'keys'>

/** True when the user may change files of the screen. */
export async function mayChangeFiles(context: Place): Promise<boolean> {
  try {
    return (await resource(RoleControl).getRoute({ route_path: basePathOf(context) })).data.length > 0
  } catch (failure) {
    if (failure instanceof HttpFailure && failure.status === 404) return false
    throw failure
  }
}

/** Stores a file and answers its path, which the record takes over when it is saved. */
export async function uploadFile(file: File, context: Place): Promise<string> {
  const form = new FormData()
  form.append('routePath', basePathOf(context))
  form.append('file', file)
  return (await resource(FileUpload).upload(form as never)).filePath
}

/** The name with which somebody attached a file; nothing for one that came without. */
export const nameOfFile = (path: string): string | undefined => /[\da-f-]{36}-([^/]+)$/.exec(path)?.[1]

/** Hands a stored file to the user. A phone has no list of downloads, so it tells the outcome. */
export async function downloadFile(path: string): Promise<void> {
  const { buffer, mimeType, extension } = await resource(FileUpload).download({ path })
  const saving = saveFile(
    new Blob([new Uint8Array(buffer.data)], { type: mimeType }),
    nameOfFile(path) ?? `document_${momentFormat(new Date(), 'YYYY-MM-DD')}.${extension}`,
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
