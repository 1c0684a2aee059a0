import { inject } from 'vitest'

/** A demo user's way to the service beside the browser, to make what a journey needs and to read what it stored. */
export async function callAs(login: string, company = 'Kestrova Trading') {
  const url = inject('url')
  const { companies } = (await (await fetch(`${url}/public/api/Companies/DEMO`)).json()) as {
    companies: { id: number; text: string }[]
  }
  const { id } = companies.find(({ text }) => text === company)!
  return callIn(id, login, 'kestrova-demo')
}

/** The same for a user of any company. */
export async function callIn(id: number, login: string, password: string) {
  const url = inject('url')
  const body = new URLSearchParams({
    grant_type: 'client_credentials',
    client_id: String(id),
    client_secret: `${login}:${password}`,
  })
  const signedIn = await fetch(`${url}/oauth/token`, { method: 'POST', body })
  const { access_token } = (await signedIn.json()) as { access_token: string }
  const headers = { Authorization: `Bearer ${id}:${access_token}`, 'Content-Type': 'application/json' }
  const send = async (path: string, request?: RequestInit): Promise<{ status: number; body: any }> => {
    const reply = await fetch(url + path, { headers, ...request })
    return { status: reply.status, body: await reply.json() }
  }
  return {
    /** Stores a picture, given as a data URL, and answers its path. */
    async upload(file: string): Promise<string> {
      const form = new FormData()
      for (const [name, value] of Object.entries({ routePath: '/', file })) form.set(name, value)
      const request = { method: 'PUT', body: form, headers: { Authorization: headers.Authorization } }
      return (await send('/api/FileUpload', request)).body.filePath
    },
    get: (path: string) => send(path),
    put: (path: string, record: unknown = {}) => send(path, { method: 'PUT', body: JSON.stringify(record) }),
  }
}
