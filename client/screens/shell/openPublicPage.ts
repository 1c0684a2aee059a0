import { openScreen } from '../../core/openScreen.ts'
import type { Screen } from '../../core/screen.ts'

/** Opens a page for everybody, without session, right and frame. */
export const openPublicPage = (screen: Screen, part: string) =>
  openScreen(screen, { part: ['SystemMessages', 'HTTPStatusCode', part], session: false, requireUI: false })
