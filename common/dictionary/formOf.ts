import type { Table } from './table.ts'
import { unread } from './unread.ts'

/** Heading of a form's last panel. */
const forInformation = 'For Information Only'

/** Groups of a table's form with their fields. What nothing reads leaves its group for one last panel. */
export function formOf(table: Table): Record<string, readonly string[]> {
  const moved = unreadFieldsOf(table)
  const groups = Object.entries(table.groups ?? {}).map(
    ([heading, fields]) => [heading, fields.filter((field) => !moved.includes(field))] as const,
  )
  return Object.fromEntries([...groups, [forInformation, moved] as const].filter(([, fields]) => fields.length))
}

/** Fields of a table's form that change nothing in the system, in form order. */
export function unreadFieldsOf({ entity, prefix, groups = {} }: Table): string[] {
  const { panels = [], fields = '' } = unread[entity] ?? {}
  const named = fields.split(/\s+/).flatMap((name) => [prefix + name, name])
  return Object.entries(groups).flatMap(([heading, names]) =>
    panels.includes(heading) ? names : names.filter((name) => named.includes(name)),
  )
}
