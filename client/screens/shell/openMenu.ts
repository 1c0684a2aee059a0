import { authorization, HttpFailure } from '../../core/http.ts'
import { logout } from '../../core/logout.ts'
import { notyHelper } from '../../core/notices.ts'
import type { MenuItem } from '../../core/reduceMenus.ts'
import { redirect } from '../../core/router.ts'
import type { Screen } from '../../core/screen.ts'
import { checkSession } from '../../core/session.ts'
import { t } from '../../core/translations.ts'
import { fetchMenu, readStoredMenu } from '../../resources/menus.ts'

/** Shows the entries below a screen's path: at once those that the device holds, then those that the service grants. */
export async function openMenu(screen: Screen, show: (menu: MenuItem[]) => void): Promise<void> {
  const { path } = screen.context
  // A store that can't be read is no reason to log out.
  const stored = await readStoredMenu(path).catch(() => [])
  if (screen.closed) return
  if (stored?.length) show(stored)
  try {
    // A menu page that is the first of a run may be faster than the renewal of its session.
    if (!authorization.header && !(await checkSession())) return
    const granted = await fetchMenu(path)
    if (!screen.closed) show(granted)
  } catch (failure) {
    if (screen.closed) return
    if (failure instanceof HttpFailure && failure.status === 404) return refuse(path)
    // Without the service the user works on with what the device holds.
    if (stored) show(stored)
    else await logout('Not found accessible menu. Please re-login.')
  }
}

function refuse(path: string) {
  if (path !== '/') redirect(path.replace(/\/[^/]*$/, '') || '/')
  notyHelper.notify(
    t('You do not have sufficient permission to view: {{locationPath}}', { locationPath: path }),
    'warning',
  )
}
