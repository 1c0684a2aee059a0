import { observable } from 'mobx'
import { ExtendedQelFavoriteMenu } from '../../common/actions/dashboard/qelFavoriteMenu.ts'
import type { MenuRow } from '../../common/actions/access/roleControl.ts'
import { events } from '../core/events.ts'
import { type MenuItem, reduceMenus } from '../core/reduceMenus.ts'
import { resource } from '../core/resource.ts'

/** What the service last said of the user's favourites. Stored menus may be older. */
const known = observable({
  marks: new Map<number, boolean>(),
  /** All favourites are among the marks: a route without one is none. */
  isComplete: false,
})

export const isFavorite = ({ id, favorite }: MenuItem): boolean =>
  known.marks.get(id) ?? (!known.isComplete && favorite.selected)

/** When the user last marked a route himself: an answer to an older question must not undo it. */
const toggledAt = new Map<number, number>()

events.on('signedOut', () => {
  Object.assign(known, { marks: new Map(), isComplete: false })
  toggledAt.clear()
})

const isToggledSince = (route: number, askedAt: number) => (toggledAt.get(route) ?? 0) >= askedAt

/** Takes the marks that menu rows carry; `askedAt` is when the service was asked for them. */
export function readMarks(rows: readonly MenuRow[], askedAt: number): void {
  for (const { route_no, Route } of rows)
    if (!isToggledSince(route_no, askedAt)) known.marks.set(route_no, Boolean(Route.Favorite))
}

export async function loadFavorites(): Promise<MenuItem[]> {
  const askedAt = performance.now()
  const { data } = await resource(ExtendedQelFavoriteMenu).getFavoriteGridMenu()
  const newer = [...known.marks].filter(([route]) => isToggledSince(route, askedAt))
  known.marks = new Map([...data.map(({ route_no }) => [route_no, true] as const), ...newer])
  known.isComplete = true
  return reduceMenus(data)
}

/** Marks a route as favourite or takes the mark off, and lets the lists of favourites know. */
export async function toggleFavorite(item: MenuItem): Promise<void> {
  const { createFavoriteMenu, removeFavoriteMenu } = resource(ExtendedQelFavoriteMenu)
  const isMarked = isFavorite(item)
  await (isMarked ? removeFavoriteMenu : createFavoriteMenu)({ route_no: item.id })
  toggledAt.set(item.id, performance.now())
  known.marks.set(item.id, !isMarked)
  events.emit('QuickAccess.update')
}
