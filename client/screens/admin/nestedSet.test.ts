import { expect, it } from 'vitest'
import { NestedSet } from './nestedSet.ts'

it('numbers paths in pre-order, from exactly one root', () => {
  const rebuild = (...paths: string[]) => NestedSet.rebuildByPath(paths.map((path) => ({ path })))
  expect(rebuild('/c', '/a/b', '/', '/a').map(({ path, parent, left, right }) => [path, parent, left, right])).toEqual([
    ['/', null, 0, 7],
    ['/a', '/', 1, 4],
    ['/a/b', '/a', 2, 3],
    ['/c', '/', 5, 6],
  ])
  for (const paths of [['/a'], ['/', '']]) expect(() => rebuild(...paths)).toThrow('only one root')
})

it('makes a tree of unsorted rows, without those that hang nowhere, ticked for exactly that role', () => {
  const rows = (
    [
      [3, 1, 1, 4, '13'],
      [9, 8, 2, 9, '3'],
      [2, 1, 1, 2, '1,3'],
      [1, 0, 0, 1, ''],
    ] as const
  ).map(([route_no, route_parent, route_level, route_left, roles]) => ({
    route_no,
    route_parent,
    route_level,
    route_left,
    roles,
    route_name: `R${route_no}`,
    route_path: '',
    route_right: 0,
  }))
  const [root, ...others] = NestedSet.parseTree(NestedSet.parseRoutes(rows, 3))
  expect([root, ...root!.nodes!, ...others].map((node) => [node!.text, node!.state.checked])).toEqual([
    ['R1', false],
    ['R2', true],
    ['R3', false],
  ])
})
