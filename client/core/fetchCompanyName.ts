import { authorization } from './http.ts'
import { localDBService } from './localDBService.ts'
import { renewSession } from './session.ts'

/** What the user's company is called now: new tokens bring its name along. Without a connection the name known here. */
export async function fetchCompanyName(): Promise<string> {
  await renewSession(authorization.header).catch(() => false)
  return localDBService.getCompanyName()
}
