import { type RouteEntry, routes } from './routes.ts'

export interface RouteMatch {
  entry: RouteEntry
  /** Parameters by name, decoded. */
  params: Record<string, string>
  /** Names of the parameters in the order of the path. */
  keys: readonly string[]
}

/** Place in the matching order by pattern, each parameter written as ":" alone. */
const order = new Map<string, number>()
for (const [place, { path }] of routes.entries()) {
  const pattern = path.includes(':') ? path.replace(/:[^/]+/g, ':') : path
  if (!order.has(pattern)) order.set(pattern, place)
}

/**
 * The first route whose pattern fits a location path (without query), or undefined. Capitals count; one closing "/" is
 * let pass; an encoded "/" belongs to its segment.
 */
export function matchRoute(path: string): RouteMatch | undefined {
  const segments = path.replace(/\/$/, '').split('/')
  if (segments[0] || segments.includes('', 1)) return undefined
  // Parameters stand last, so a path fits at most one pattern for each number of parameters.
  const pattern = [...segments]
  let found = Infinity
  for (let last = segments.length; last > 0; last--) {
    if (last < segments.length) pattern[last] = ':'
    found = Math.min(found, order.get(pattern.join('/') || '/') ?? Infinity)
  }
  const entry = routes[found]
  if (!entry) return undefined
  const keys = entry.path.split('/:').slice(1)
  const values = segments.slice(-keys.length).map(decode)
  return { entry, keys, params: Object.fromEntries(keys.map((key, i) => [key, values[i]!])) }
}

function decode(segment: string): string {
  try {
    return decodeURIComponent(segment)
  } catch {
    return segment // a lone "%" stands for itself
  }
}
