import { authorization } from './http.ts'
import { config } from './config.ts'
import { store } from './store.ts'

/** True when a session is stored and hasn't run out; requests then carry it. */
export async function checkSession(): Promise<boolean> {
  const { result, bearerToken } = await store.getBearerToken()
  if (result) Object.assign(authorization, { header: `Bearer ${bearerToken}`, issuer: config.apiHost })
  return result
}
