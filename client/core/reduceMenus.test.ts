import { afterEach, expect, it } from 'vitest'
import type { MenuRow } from '../../common/actions/access/roleControl.ts'
import { reduceMenus } from './reduceMenus.ts'
import { root } from './root.ts'

const row = (route_name: string, route_path: string, route_parent_path?: string, subMenu = 0, isFavorite = false) =>
  ({
    route_no: 1,
    route_parent: 0,
    subMenu,
    Route: { route_name, route_path, route_parent_path, ...(isFavorite && { Favorite: { route_no: 1 } }) },
  }) as MenuRow
const titles = (...rows: MenuRow[]) => reduceMenus(rows).map(({ title }) => title)

afterEach(() => {
  root.isDeviceShell = false
})

it('joins a listing, its new record and what hangs on it in one entry', () => {
  const listing = row('Bank Listing', '/Accounting/Master/BankListing', undefined, 0, true)
  const child = row('Bank Report', '/Accounting/Master/BankReport', '/Accounting/Master/Bank')
  const actions = [
    { title: 'NEW', locationPath: '/Accounting/Master/Bank' },
    { title: 'LIST', locationPath: '/Accounting/Master/BankListing' },
    { title: 'Bank Report', locationPath: '/Accounting/Master/BankReport' },
  ]
  expect(reduceMenus([listing, row('Bank Entry', '/Accounting/Master/Bank'), child])).toEqual([
    {
      id: 1,
      title: 'Bank',
      parent: 0,
      subMenu: 0,
      locationPath: '/Accounting/Master/BankListing',
      favorite: { active: true, selected: true },
      kind: 'document',
      actions,
    },
  ])
  // Only a listing that came before takes it in.
  expect(titles(child, listing)).toEqual(['Bank Report', 'Bank'])
})

it('offers a listing without its form, and a form without its listing', () => {
  const alone = (name: string, path: string) => ({ ...row(name, path), hasTwin: false })
  const [list, form] = ['/Accounting/Master/BankListing', '/Accounting/Master/Bank']
  expect(reduceMenus([alone('Bank Listing', list), alone('Bank Entry', form)])).toMatchObject([
    { title: 'Bank', locationPath: list, actions: [{ title: 'LIST', locationPath: list }] },
    { title: 'Bank', locationPath: form, actions: [{ title: 'NEW', locationPath: form }] },
  ])
})

it.each([
  ['Accounting Transaction', '/Accounting/Transaction', 'Transaction'],
  ['Accounting Master', '/Accounting/Master', 'Master'],
  ['Stock Transaction', '/Inventory/Stock', 'Stock Transaction'],
  ['Master', '/Accounting/Master', 'Master'],
])('calls "%s" at %s "%s"', (name, path, title) => expect(titles(row(name, path, undefined, 3))).toEqual([title]))

it('offers clocking in on devices only', () => {
  const rows = [
    row('Company Registration', '/CompanyRegistration'),
    row('Clock-In', '/HumanResource/Transaction/TimeAttendance'),
  ]
  expect(titles(...rows)).toEqual([])
  root.isDeviceShell = true
  expect(titles(...rows)).toEqual(['Clock-In'])
})
