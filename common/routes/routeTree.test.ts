/*
 * Checks the tree of grantable routes as it is built from the real route table. The tree is built
 * once, and its rows are then looked up by path and by number. Nesting and distinct numbers are
 * checked over all rows, names and stored numbers on chosen paths.
 */
import { describe, expect, it } from 'vitest'
import { routes } from './routes.ts'
import { buildRouteTree } from './routeTree.ts'

const tree = buildRouteTree()
const byPath = new Map(tree.map((row) => [row.route_path, row]))
const byNumber = new Map(tree.map((row) => [row.route_no, row]))

describe('buildRouteTree', () => {
  it('has a row for every path without parameters but the sign-in pages', () => {
    const missing = routes.map(({ path }) => path).filter((path) => !path.includes(':') && !byPath.has(path))
    expect(missing.sort()).toEqual([
      '/CompanyRegistration',
      '/ConfirmEmailChange',
      '/Login',
      '/ResetUserPassword',
      '/SetUserPassword',
      '/SupportLogin',
    ])
    // Numbers are hashes of paths, so two paths could share one; the map would then hold fewer
    // entries than the tree has rows.
    expect(byNumber.size).toBe(tree.length)
  })

  it('nests every route within its parent, without gaps or overlaps', () => {
    // Each row takes two numbers of one running count, on entry and on leaving: a root with one
    // child has 1 and 4, the child 2 and 3.
    expect(tree.flatMap((row) => [row.route_left, row.route_right]).sort((a, b) => a - b)).toEqual(
      tree.flatMap((_, i) => [2 * i + 1, 2 * i + 2]),
    )
    expect(tree.filter((row) => row.route_parent === 0).map((row) => [row.route_path, row.route_level])).toEqual([
      ['/', 0],
    ])
    for (const row of tree.slice(1)) {
      const parent = byNumber.get(row.route_parent)!
      const around = tree.filter((other) => other.route_left < row.route_left && other.route_right > row.route_right)
      // Rows stand in pre-order, so those around a row come outermost first and the last is its
      // parent.
      expect(around.at(-1)).toBe(parent)
      expect(row.route_level).toBe(around.length)
      expect(parent.route_path === '/' || row.route_path.startsWith(`${parent.route_path}/`)).toBe(true)
    }
  })

  // A change to the hash or to the spelling of a path gives a new number, and what was stored
  // under the old one no longer finds its route.
  it('keeps the numbers that grants and favourites are stored under', () => {
    expect([byPath.get('/')!.route_no, byPath.get('/Accounting/Master/DebtorListing')!.route_no]).toEqual([
      2755736, 15524740,
    ])
  })

  it.each([
    ['/HumanResource', 'HumanResource'],
    ['/HumanResource/Master', 'Human Resource Master'],
    ['/Accounting/Transaction', 'Accounting Transaction'],
    ['/Accounting/Master/DebtorListing', 'Debtor Listing'],
    ['/Accounting/Master/Debtor', 'Debtor Entry'],
    ['/Accounting/Transaction/CashBook', 'Cash Book'],
    ['/MyProfile', 'My Profile Entry'],
    ['/Reports/HumanResource', 'Human Resource Reports'],
    ['/Reports/Order/Store', 'Orders By Store'],
    ['/Reports/Order/Store/Today', "Today's Orders By Store"],
    ['/Reports/Order/Store/Today/ByStore', 'By Store Entry'],
    ['/Reports/Purchase/Company/TransactionByDate', 'Transaction By Date Entry'],
    ['/Reports/Product/TopSelling/Weekly', 'Weekly Top Selling'],
    ['/Sample/Report/PieChart', 'Pie Chart Entry'],
  ])('names %s "%s"', (path, name) => expect(byPath.get(path)?.route_name).toBe(name))

  it('puts a listing before the routes that become its links', () => {
    const linked = tree.filter((row) => row.route_parent_path)
    // With no linked row the loop below would pass without having checked anything.
    expect(linked.length).toBeGreaterThan(0)
    for (const row of linked)
      expect(byPath.get(`${row.route_parent_path}Listing`)!.route_left).toBeLessThan(row.route_left)
  })
})
