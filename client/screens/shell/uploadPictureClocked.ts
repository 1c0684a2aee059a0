import { FileUpload } from '../../../common/actions/files/fileUpload.ts'
import { call } from '../../core/resource.ts'
import { checkSession } from '../../core/session.ts'

/** Sends a picture of the device to the service for a route, and answers the reply. Fails when nobody is signed in. */
export async function uploadPictureClocked(routePath: string, filePath: string): Promise<unknown> {
  if (!(await checkSession())) throw new Error('Session expired. Please re-login.')
  const picture = await fetch(filePath)
  if (!picture.ok) throw new Error(`HTTP ${picture.status}`)
  const form = new FormData()
  form.set('routePath', routePath)
  form.set('file', new Blob([await picture.blob()], { type: 'image/jpeg' }), filePath.replace(/^.*\//, ''))
  return call(FileUpload.transfer, form)
}
