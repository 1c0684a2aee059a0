import { type ClockResult, ExtendedTimeSheet } from '../../../../common/actions/attendance/clocks/timeSheet.ts'
import { FileUpload } from '../../../../common/actions/files/fileUpload.ts'
import { call, entityResource, resource } from '../../../core/resource.ts'
import { fileBufferService } from '../../../device/fileBufferService.ts'

/** Milliseconds that a photo may take on a weak connection. */
const patience = 30_000

/** Stores a photo, given as a data URL, and answers its path. */
export async function uploadPhoto(photo: string, fields: Record<string, string>): Promise<string> {
  const form = new FormData()
  for (const [name, value] of Object.entries({ file: photo, thumbnail: 'true', ...fields })) form.set(name, value)
  return ((await call(FileUpload.upload, form, undefined, patience)) as { filePath: string }).filePath
}

/** Gives a stored photo to the clock that was just made. */
export async function attachPhoto({ data, rawTimeSheetsData }: ClockResult, picture: string): Promise<void> {
  const emp_id = rawTimeSheetsData?.[0]?.clock_empid ?? null
  await resource(ExtendedTimeSheet, patience).setRawTimeSheetPicture({ clock_no: data.clock_no!, picture, emp_id })
}

/** Makes a photo the employee's registered face. */
export async function registerFace(emp_id: number, photo: string): Promise<void> {
  const emp_picture1 = await uploadPhoto(photo, { routePath: '/HumanResource/Master/Employee' })
  await entityResource('Employee', ['emp_id']).update({ emp_id, emp_picture1 })
}

/** An address for the bytes of a picture; browsers find out its real kind themselves. */
export const toPictureUrl = ({ data }: { data: number[] }, kind = 'png'): string =>
  `data:image/${kind};base64,${fileBufferService.convertToImage(data)}`
