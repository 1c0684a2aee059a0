import { sampleRoutes } from './sampleRoutes.ts'
import { masterData } from './masterData.ts'
import { ownScreens, type ScreenRow } from './ownScreens.ts'
import { periodReports } from './periodReports.ts'

export interface RouteEntry {
  /** Segments that begin with ":" are parameters; they always stand last. */
  path: string
  /** Page relative to "partials/", e.g. "core/AccountEntryView". */
  page: string
  /** Name of the screen behind the page, e.g. "AccountEntryCtrl". */
  screen: string
}

/** Every path of the application in matching order: the first pattern that fits wins. */
export const routes: readonly RouteEntry[] = buildRoutes()

function buildRoutes(): RouteEntry[] {
  const table = new Map<string, RouteEntry>()
  const add = ([path, page, screen]: ScreenRow) => {
    // A path with parameters also opens without them: a new record, or the screen that asks for them.
    const bare = bareOf(path)
    table.set(bare, { path: bare, page, screen })
    if (bare !== path) table.set(path, { path, page, screen })
  }
  masterScreens().forEach(add)
  ownScreens.forEach(add)
  periodReports.forEach(add)
  // A level above a screen that shows nothing itself is a menu.
  for (const path of [...table.keys()].map(bareOf))
    for (let menu = levelAbove(path); menu && !table.has(menu); menu = levelAbove(menu))
      table.set(menu, { path: menu, page: 'core/MenuView', screen: 'CoreMenuCtrl' })
  sampleRoutes.forEach(add)
  return [...table.values()]
}

function masterScreens(): ScreenRow[] {
  return Object.entries(masterData).flatMap(([module, entities]) =>
    Object.entries(entities).flatMap(([entity, keys]): ScreenRow[] => [
      [`${module}/${entity}/:${keys.replaceAll(' ', '/:')}`, `core/${entity}EntryView`, `${entity}EntryCtrl`],
      [`${module}/${entity}Listing`, `core/${entity}ListingView`, `${entity}ListingCtrl`],
    ]),
  )
}

function bareOf(path: string): string {
  const parameters = path.indexOf('/:')
  return parameters < 0 ? path : path.slice(0, parameters)
}

function levelAbove(path: string): string {
  return path.slice(0, path.lastIndexOf('/'))
}
