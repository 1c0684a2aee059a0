import { modulesOf } from '../../routes/masterData.ts'
import { titleOf } from '../labels.ts'
import type { Table } from '../table.ts'

/** Master records are audited: those kept through an entry screen or by administrators. Transactions have own trails. */
export const isAudited = ({ entity, writers, editors = [] }: Table): boolean =>
  !selfAudited.includes(entity) && (writers === 'administrators' || [...modulesOf(entity), ...editors].some((path) => !path.includes('/Transaction')))

/** Grants and payments write the log themselves, since their keys tell nobody what has happened. */
const selfAudited = ['RoleRouteMap', 'CompanyPaymentHistories']

const actions = ['Insert', 'Modify', 'Delete', 'AR Modification - Insert', 'AR Modification - Modify']

/** Who changed what and when in these tables. The rows of one change share `id_no`. */
export function auditHeaderOf(tables: readonly Table[]): Table {
  const modules: [string, string][] = [
    ['so', 'Sales Order'],
    ['inv', 'Tax Invoice'],
    ...tables.filter((table) => isAudited(table) || selfAudited.includes(table.entity)).map((table): [string, string] => [table.entity, titleOf(table)]),
  ]
  return {
    entity: 'AuditHeader',
    title: 'Audit Logs',
    table: 'audit_header',
    prefix: 'ah_',
    key: ['id', 'id_no', 'user_id'],
    columns: {
      id: { type: 'serial', label: 'No.' },
      id_no: { type: 'code', label: 'No.' },
      /** Address and login of the user. */
      user_id: { type: 'text', label: 'IP:Login' },
      ah_time: { type: 'dateTime', label: 'Created', required: true },
      business: { type: 'text', label: 'Action', choices: actions.map((action) => [action, action]) },
      remark: { type: 'text' },
      module: { type: 'text', choices: modules.sort(([, one], [, other]) => (one < other ? -1 : 1)) },
    },
    list: ['id_no', 'user_id', 'ah_time', 'business', 'remark', 'module'],
    search: ['id_no', 'user_id', 'ah_time', 'business', 'remark', 'module'],
    display: ['id_no'],
    order: 'ah_time',
    descending: true,
    isLog: true,
    unique: [],
    readers: ['/SetupUtilities/SystemAudit/AuditLogs'],
    writers: 'calls',
  }
}
