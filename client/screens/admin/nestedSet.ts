import type { RouteAuthRow } from '../../../common/actions/access/roleControl.ts'

/** A route as one role has it. */
export type ParsedRoute = Omit<RouteAuthRow, 'roles'> & { route_allowed: boolean }

export interface AuthTreeNode {
  text: string
  state: { checked: boolean }
  route: ParsedRoute
  /** Shows while the box differs from what is stored: red for a revocation, green for a grant. */
  selectedBackColor: string
  /** Absent on a leaf. */
  nodes?: AuthTreeNode[]
}

export interface PathNode {
  path: string
  depth?: number
  /** All nodes below it. */
  children?: PathNode[]
  parent?: string | null
  size?: number
  left?: number
  right?: number
}

/** Trees that are kept as rows with a left and a right bound. */
export const NestedSet = {
  setDepthByPath: (node: PathNode): PathNode => Object.assign(node, { depth: segmentsOf(node.path).length }),

  sortNodesByPath: (a: PathNode, b: PathNode): number => (a.path < b.path ? -1 : a.path > b.path ? 1 : 0),

  /** Numbers paths in pre-order from 0 and answers them sorted. Fails unless exactly one is the root. */
  rebuildByPath(nodes: PathNode[]): PathNode[] {
    if (nodes.map(NestedSet.setDepthByPath).filter(({ depth }) => depth === 0).length !== 1)
      throw new Error('Number of nodes with depth 0 not equals to 1. It should be only one root node.')
    for (const [place, node] of nodes.sort(NestedSet.sortNodesByPath).entries()) {
      const depth = node.depth!
      node.children = nodes.filter((other) => other.depth! > depth && other.path.startsWith(node.path))
      node.parent = depth ? `/${segmentsOf(node.path).slice(0, -1).join('/')}` : null
      node.size = 2 * node.children.length + 1
      node.left = place ? 2 * place - depth : 0
      node.right = node.left + node.size
    }
    return nodes
  },

  /** The routes level by level, each with whether the role holds it. */
  parseRoutes: (rows: readonly RouteAuthRow[], roleNo?: number): ParsedRoute[] =>
    rows
      .map(({ roles, ...route }) => ({ ...route, route_allowed: roles.split(',').includes(String(roleNo)) }))
      .sort((a, b) => a.route_level - b.route_level || a.route_left - b.route_left),

  /** Hangs parsed routes under their parents; one whose parent isn't in the tree is left out. */
  parseTree(routes: readonly ParsedRoute[]): AuthTreeNode[] {
    const top: AuthTreeNode[] = []
    const placed = new Map<number, AuthTreeNode>()
    for (const route of routes) {
      const { route_name: text, route_allowed: checked } = route
      const node = { text, state: { checked }, route, selectedBackColor: checked ? '#ffa3a3' : '#a3ffa3' }
      const parent = placed.get(route.route_parent)
      if (parent) (parent.nodes ??= []).push(node)
      else if (route.route_level === 0 && route.route_parent === 0) top.push(node)
      if (parent || node === top[0]) placed.set(route.route_no, node)
    }
    return top
  },
}

const segmentsOf = (path: string) => path.split('/').filter(Boolean)
