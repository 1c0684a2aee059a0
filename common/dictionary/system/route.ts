import type { Table } from '../table.ts'

/** The client's screens as one tree, in pre-order: a child's bounds lie inside its parent's. */
export const route: Table = {
  entity: 'Route',
  table: 'routemst',
  prefix: 'route_',
  key: ['route_no'],
  columns: {
    route_no: { type: 'serial' },
    route_name: { type: 'text', required: true },
    route_path: { type: 'text', required: true },
    /** 0 at the root. */
    route_parent: { type: 'integer', initial: 0 },
    /** Listing that offers this route as a further action. */
    route_parent_path: { type: 'text' },
    route_level: { type: 'integer', required: true },
    route_left: { type: 'integer', required: true },
    route_right: { type: 'integer', required: true },
  },
  display: ['route_path', 'route_name'],
  order: 'route_left',
  unique: [['route_path']],
  readers: ['/SetupUtilities/UserSetup/Authorization/RoleAuthorizationListing'],
  writers: 'calls',
}
