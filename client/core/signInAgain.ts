import { config } from './config.ts'
import { endWait } from './endedSignIn.ts'
import { authorization } from './http.ts'
import { keepMenus } from './keepMenus.ts'
import { loginService } from './loginService.ts'

/** The login name of this tab's user. */
export const loginOfTab = (): string => authorization.holder.replace(/^\d*:/, '')

/** Signs this tab's user in again, so that he goes on with what he has typed. */
export async function signInAgain(password: string): Promise<void> {
  const { holder, issuer } = authorization
  // Another tab may have chosen another server since.
  if (issuer) config.apiHost = issuer
  await loginService.login(Number.parseInt(holder, 10), loginOfTab(), password)
  // Whoever logged out in the other tab has taken them along.
  await keepMenus().catch(() => undefined)
  endWait(true)
}
