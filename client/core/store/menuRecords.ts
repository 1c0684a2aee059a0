import type { SideMenuItem } from '../root.ts'
import type { MenuItem } from '../reduceMenus.ts'
import { change, read, readJson, remove, writeJson } from './device.ts'

/** A menu entry with the number of its openings. */
export interface RouteCounter extends MenuItem {
  counter: number
  /** Place among the recently opened, from 0. */
  recent?: number
}

/** The user's menus, for work without the service, and how often each was opened. */
export const menuRecords = {
  setLocalMenus: (menus: readonly MenuItem[]): Promise<void> => writeJson('localMenus', menus),

  /** The stored menu; nothing when there is none. An older device record is taken over when it holds one. */
  async getLocalMenus(): Promise<MenuItem[] | undefined> {
    const menus = await readJson<MenuItem[]>('localMenus')
    if (menus) return menus
    const older = (await readJson<[unknown, MenuItem[]]>('OFMN'))?.[1]
    if (older) await menuRecords.setLocalMenus(older)
    return older
  },

  async removeLocalMenus(): Promise<void> {
    await Promise.all([remove('OFMN'), remove('localMenus')])
  },

  setLocalSidebar: (menus: readonly SideMenuItem[]): Promise<void> => writeJson('OFSB', menus),
  getLocalSidebar: (): Promise<SideMenuItem[] | null> => readJson<SideMenuItem[]>('OFSB'),
  removeLocalSidebar: (): Promise<void> => remove('OFSB'),

  /** Counts one opening; the entry moves to the front. */
  async addRouteCounter(item: MenuItem): Promise<void> {
    await change<RouteCounter[]>('RC', (stored) => {
      const counted = stored?.find(({ locationPath }) => locationPath === item.locationPath)
      const others = (stored ?? []).filter((entry) => entry !== counted)
      return [counted ? { ...counted, counter: counted.counter + 1 } : { ...item, counter: 1 }, ...others]
    })
  },

  /** The three entries opened last. */
  async getRecentRoutes(): Promise<RouteCounter[]> {
    return ((await read<RouteCounter[]>('RC')) ?? []).slice(0, 3).map((entry, recent) => ({ ...entry, recent }))
  },

  /** The three entries opened most; among equals the one opened last comes first. */
  async getFrequentRoutes(): Promise<RouteCounter[]> {
    return ((await read<RouteCounter[]>('RC')) ?? []).toSorted((a, b) => b.counter - a.counter).slice(0, 3)
  },

  removeRoutes: (): Promise<void> => remove('RC'),
}
