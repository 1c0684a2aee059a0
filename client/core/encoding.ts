/** One path segment: "/" travels as %2F, so route paths can be keys. */
export const encodeSegment = (value: unknown): string =>
  encodeURIComponent(String(value)).replace(/%(40|3A|24|2C|3B|26|3D|2B)/g, (code) => decodeURIComponent(code))

const encodeQueryPart = (value: string): string =>
  encodeURIComponent(value)
    .replace(/%(40|3A|24|2C|3B)/g, (code) => decodeURIComponent(code))
    .replace(/%20/g, '+')

/**
 * Fills the placeholders of a path and removes them from `fields`. A missing value goes together with the slash before
 * it, at the end of the path only the value goes. With `query` the remaining fields follow as query, sorted by name.
 */
export function fillPath(path: string, fields: Record<string, unknown>, query: boolean): string {
  const filled = path.replace(/\/?:([A-Za-z_]\w*)(?=(\/)?)/g, (match, name: string, next?: string) => {
    const value = fields[name]
    if (query) delete fields[name]
    const slash = match.startsWith('/') ? '/' : ''
    if (value === undefined || value === null || value === '') return next ? '' : slash
    return slash + encodeSegment(Array.isArray(value) ? value : queryText(value))
  })
  if (!query) return filled
  const pairs = Object.keys(fields)
    .sort()
    .flatMap((name) => {
      const value = fields[name]
      if (value === undefined || value === null) return []
      return (Array.isArray(value) ? value : [value]).map(
        (item) => `${encodeQueryPart(name)}=${encodeQueryPart(queryText(item))}`,
      )
    })
  return pairs.length ? `${filled}?${pairs.join('&')}` : filled
}

const queryText = (value: unknown): string =>
  value instanceof Date
    ? value.toISOString()
    : typeof value === 'object' && value !== null
      ? JSON.stringify(value)
      : String(value)

/** Flat fields as a form body; lists are joined by commas, empty fields left out. */
export const encodeForm = (fields: object): string =>
  Object.entries(fields)
    .filter(([, value]) => value !== null && value !== undefined)
    .map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(String(value))}`)
    .join('&')
