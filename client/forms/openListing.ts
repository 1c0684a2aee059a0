import { askAlongside, type OpenOptions, openScreen } from '../core/openScreen.ts'
import { findFormRights } from './findClosed.ts'
import type { Screen } from '../core/screen.ts'
import { checkSession } from '../core/session.ts'
import type { Grid, TableConfig } from './tableConfig.ts'

/**
 * Opens a screen that is one grid: its first rows are asked for beside its texts and its right, and before the user can
 * search for something else. False when the screen must not go on.
 */
export async function openListing(
  screen: Screen & { tableConfig: TableConfig },
  options: OpenOptions,
  begin: (grid: Grid) => unknown = (grid) => grid.search(),
): Promise<boolean> {
  const grid = screen.find<Grid>(screen.tableConfig.tName)
  grid?.awaitPermission()
  const beginning = checkSession().then((isSignedIn) => isSignedIn && grid && !screen.closed && begin(grid))
  // What fails is told only to those who may see the screen.
  beginning.catch(() => undefined)
  const forms = askAlongside(() => findFormRights(screen.tableConfig))
  const opened = await openScreen(screen, options)
  if (!opened) {
    // The refusal of its rows would take the place of the notice that says why.
    grid?.close()
    return false
  }
  grid?.setPermission(opened.permission, await forms)
  await beginning
  return true
}
