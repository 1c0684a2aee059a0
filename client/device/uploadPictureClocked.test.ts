import { expect, it, vi } from 'vitest'
import { uploadPictureClocked } from './uploadPictureClocked.ts'

it('uploads a picture with its route and the token, and nothing without a token', async () => {
  const sent: Request[] = []
  let status = 200
  vi.stubGlobal('fetch', async (address: string, settings?: RequestInit) => {
    if (!settings) return new Response('pixels')
    sent.push(new Request(address, settings))
    return Response.json({ path: 'kept.jpg' }, { status })
  })
  const upload = (result: boolean) =>
    uploadPictureClocked(
      { getBearerToken: async () => ({ result, bearerToken: '3:token' }) },
      { apiHost: 'https://service.test' },
      '/HumanResource',
      'file:///cache/face.jpg',
    )

  await expect(upload(false)).rejects.toThrow('Session expired')
  expect(sent).toEqual([])
  expect(await upload(true)).toEqual({ path: 'kept.jpg' })
  const { method, url, headers } = sent[0]!
  expect([method, url, headers.get('Authorization')]).toEqual([
    'PUT',
    'https://service.test/api/FileTransfer',
    'Bearer 3:token',
  ])
  const form = await sent[0]!.formData()
  const file = form.get('file') as File
  expect([form.get('routePath'), file.name, file.type, await file.text()]).toEqual([
    '/HumanResource',
    'face.jpg',
    'image/jpeg',
    'pixels',
  ])
  status = 413
  await expect(upload(true)).rejects.toThrow('HTTP 413')
})
