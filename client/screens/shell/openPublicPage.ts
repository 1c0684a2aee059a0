import { askServerOfPage } from '../../core/changeServer.ts'
import { openScreen } from '../../core/openScreen.ts'
import type { Screen } from '../../core/screen.ts'

/** Opens a page for everybody, without session, right and frame. */
export async function openPublicPage(screen: Screen, part: string) {
  await askServerOfPage()
  return openScreen(screen, { part: ['SystemMessages', 'HTTPStatusCode', part], session: false, requireUI: false })
}
