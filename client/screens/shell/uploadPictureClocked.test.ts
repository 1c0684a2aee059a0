/*
 * Tests the upload from the device's file to the service's store and back, then the cases in which
 * it must stop early. `real.intercept` plays the device's file system, while the other requests
 * reach the real service.
 */
import sharp from 'sharp'
import { expect, it, vi } from 'vitest'
import { FileUpload } from '../../../common/actions/files/fileUpload.ts'
import { config } from '../../core/config.ts'
import { resource } from '../../core/resource.ts'
import { withRealService } from '../../testing/withRealService.ts'
import { uploadPictureClocked } from './uploadPictureClocked.ts'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))
const real = withRealService()

const file = 'file:///cache/face.jpg'
const upload = (route = '/HumanResource/Master/Employee') => uploadPictureClocked(route, file)

it('keeps a picture of the device for a route that the user may write to', async () => {
  const picture = await sharp({ create: { width: 4, height: 4, channels: 3, background: 'red' } })
    .jpeg()
    .toBuffer()
  // An address with three slashes has no host to cut off, so `path` is the whole of it here.
  real.intercept = ({ path }, pass) => (path === file ? new Response(picture as BodyInit) : pass())
  await real.signIn('hr')
  const { filePath } = (await upload()) as { filePath: string }
  expect((await resource(FileUpload).download({ path: filePath })).mimeType).toBe('image/jpeg')
  await expect(upload('/Accounting/Master/Bank')).rejects.toMatchObject({ status: 403 })
})

it('sends nothing without a session, nor to a server that has not issued it', async () => {
  await expect(upload()).rejects.toThrow('Session expired')
  await real.signIn('hr')
  config.apiHost = 'https://other.test'
  await expect(upload()).rejects.toThrow('Session expired')
  // Empty even after a sign-in, which goes to the service directly and not through the stubbed
  // `fetch`.
  expect(real.asked).toEqual([])
})
