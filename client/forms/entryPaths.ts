import type { ScreenContext } from '../core/screen.ts'

/** Path of an entry screen without its key segments: its route for new records. */
export const basePathOf = ({ path, keys }: Pick<ScreenContext, 'path' | 'keys'>): string =>
  path
    .split('/')
    .slice(0, keys.length ? -keys.length : undefined)
    .join('/')

/**
 * The listing that an entry screen returns to: the one it was opened from, e.g. "EmployeeByDepartmentListing" or
 * "ApproverLeaveListing", else its own.
 */
export function listPathOf(context: Pick<ScreenContext, 'path' | 'keys'>, opened?: string): string {
  const base = basePathOf(context)
  const plain = opened?.replace(/Approver(?!Management)/, '')
  const isOwn = plain?.startsWith(base) && /^(By[A-Z]\w*)?List(ing)?$/.test(plain.slice(base.length))
  return opened && isOwn ? opened : `${base}Listing`
}
