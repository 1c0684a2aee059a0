import { matchRoute } from '../../../common/routes/matchRoute.ts'

export interface BreadcrumbEntry {
  /** Path segment; its translation shows. */
  title: string
  /** Empty when no page of its own answers the path. */
  locationPath: string
}

const silent = ['', 'Main', 'true', 'false']

/** The way to a location path. Record keys and numbers lengthen the path but aren't shown. */
export function trailOf(path: string): BreadcrumbEntry[] {
  const trail = [{ title: 'Main', locationPath: '/' }]
  const segments = path.split('/')
  const firstKey = segments.length - (matchRoute(path)?.keys.length ?? 0)
  let walked = ''
  for (const [place, title] of segments.entries()) {
    if (silent.includes(title)) continue
    walked += `/${title}`
    if (place < firstKey && Number.isNaN(Number(title)))
      trail.push({ title: decode(title), locationPath: matchRoute(walked) ? walked : '' })
  }
  return trail
}

function decode(segment: string): string {
  try {
    return decodeURIComponent(segment)
  } catch {
    return segment
  }
}
