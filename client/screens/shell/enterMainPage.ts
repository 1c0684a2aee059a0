import { keepMenus } from '../../core/keepMenus.ts'
import { preload } from '../../core/registry.ts'
import { root } from '../../core/root.ts'
import { redirect } from '../../core/router.ts'
import { localDBService } from '../../core/localDBService.ts'
import { commonParts, loadParts } from '../../core/translations.ts'

/** Keeps the signed-in user's menu on the device and opens the main page. */
export async function enterMainPage(): Promise<void> {
  prepareMainPage()
  await keepMenus()
  // The backup is a convenience: without it the user still works on.
  if (root.isDeviceShell) await localDBService.setRealtimeStorage().catch(() => undefined)
  redirect('/')
}

/** Fetches the frame, the main page and their texts while the user still types or waits for his sign-in. */
export function prepareMainPage(): void {
  preload('MainView', 'MainCtrl')
  void loadParts(...commonParts, 'Frame', 'Main')
}
