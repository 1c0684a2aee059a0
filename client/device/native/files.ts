import { Directory, Filesystem } from '@capacitor/filesystem'
import { Share } from '@capacitor/share'
import { fileBufferService } from '../fileBufferService.ts'
import { toFileName } from '../toFileName.ts'
import { FileOpener } from './plugins.ts'

export async function saveFileToDevice(file: Blob, name: string): Promise<void> {
  const filePath = await store(file, name)
  await FileOpener.open({ filePath, contentType: contentTypes[name.replace(/^.*\./, '').toLowerCase()] })
}

export async function shareFile(file: Blob, name: string): Promise<void> {
  const path = await store(file, name)
  await Share.share({ title: toFileName(name), files: [path] }).catch((failure: unknown) => {
    // The user may close the sheet without sending anything.
    if (!(failure instanceof Error && /cancel/i.test(failure.message))) throw failure
  })
}

/** Writes a file among the temporary ones, over an older one of its name, and answers its address. */
async function store(file: Blob, name: string): Promise<string> {
  const data = fileBufferService.bufferToBase64(new Uint8Array(await file.arrayBuffer()))
  return (await Filesystem.writeFile({ path: toFileName(name), data, directory: Directory.Cache })).uri
}

/** Kinds of files that other programs open, by the end of the name. */
const contentTypes: Record<string, string | undefined> = {
  txt: 'text/plain',
  html: 'text/html',
  jpg: 'image/jpeg',
  png: 'image/png',
  xls: 'application/vnd.ms-excel',
  xlsx: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  doc: 'application/msword',
  docx: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  pdf: 'application/pdf',
}
