import { modulesOf } from '../../routes/masterData.ts'
import { titleOf } from '../labels.ts'
import type { Table } from '../table.ts'

/** The screen whose holders read the log, and with it the former documents. */
export const logRoute = '/SetupUtilities/SystemAudit/AuditLogs'

/**
 * Master records are audited whenever they are saved: those kept through an entry screen or by administrators, and the
 * set-up of the tills.
 */
export const isAudited = ({ entity, writers, editors = [] }: Table): boolean =>
  !selfAudited.includes(entity) &&
  (tillSetUp.includes(entity) || writers === 'administrators' || [...modulesOf(entity), ...editors].some((path) => !path.includes('/Transaction')))

const tillSetUp = ['PosCashRegmst', 'MappingValue']

/** These write the log themselves, since their name and changed fields alone tell nobody what has happened. */
const selfAudited = ['ApprovalApproverControl', 'ApprovalBudget', 'CompanyPaymentHistories', 'MiddleClaimMemo', 'MiddleReceiptAck', 'RoleRouteMap', 'TimeSheet']

/** Documents whose table holds several kinds. */
const documents: [string, string][] = [
  ['so', 'Sales Order'],
  ['inv', 'Tax Invoice'],
  ['po', 'Purchase Order'],
  ['pinv', 'Purchase Bill'],
  ['DebtorJournal', 'Debtor Journal'],
  ['CreditorJournal', 'Creditor Journal'],
  ['CashBook', 'Cash Book'],
  ['ApprovalRequestHeader', 'Leave'],
]

const actions: [string, string][] = [
  ['Insert', 'Add'],
  ['Modify', 'Edit'],
  ['Delete', 'Delete'],
  ['AR Modification - Insert', 'Add Document'],
  ['AR Modification - Modify', 'Edit Document'],
  ['AP Modification - Insert', 'Add Purchase'],
]

/** Who changed what and when in these tables. The rows of one change share `id_no`. */
export function auditHeaderOf(tables: readonly Table[]): Table {
  const modules: [string, string][] = [
    ...documents,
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
      business: { type: 'text', label: 'Action', choices: actions },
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
    readers: [logRoute],
    writers: 'calls',
  }
}
