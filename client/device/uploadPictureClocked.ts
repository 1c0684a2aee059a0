/** Sends a picture of the device to the service for a route, and answers the reply. Fails when nobody is signed in. */
export async function uploadPictureClocked(
  store: { getBearerToken(): Promise<{ result: boolean; bearerToken?: string | null }> },
  config: { apiHost: string },
  routePath: string,
  filePath: string,
): Promise<unknown> {
  const { result, bearerToken } = await store.getBearerToken()
  if (!result) throw new Error('Session expired. Please re-login.')
  const picture = await demand(fetch(filePath))
  const body = new FormData()
  body.set('routePath', routePath)
  body.set('file', new Blob([await picture.blob()], { type: 'image/jpeg' }), filePath.replace(/^.*\//, ''))
  const headers = { Authorization: `Bearer ${bearerToken}` }
  return (await demand(fetch(`${config.apiHost}/api/FileTransfer`, { method: 'PUT', headers, body }))).json()
}

async function demand(asked: Promise<Response>): Promise<Response> {
  const reply = await asked
  if (!reply.ok) throw new Error(`HTTP ${reply.status}`)
  return reply
}
