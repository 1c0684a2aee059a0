import { action, type } from '../action.ts'

export type ChainHeader = {
  apvctrl_no: number
  approval_grp_no: number
  apvctrl_active: number
  apvctrl_sys_last_mod_date: string | null
}

export interface ChainLevel {
  apvctrlm_order: number
  /** The requester's supervisor approves; else those named. */
  apvctrlm_by_parent: boolean
  apvctrlm_by_emp_defines: number[]
}

export interface SavedChain extends ChainHeader {
  /** Names of those on levels where nobody can decide yet. */
  powerless: string[]
}

const routes = ['/Approval/Master/ApproverManagement']

/** The levels count in the order sent. A change sends back when its chain was saved last, or replaces whatever is stored. */
export const sentChain = {
  header: { approval_grp_no: 'integer', apvctrl_active: 'flag?', apvctrl_sys_last_mod_date: 'text?' },
  detail: [{ apvctrlm_by_parent: 'flag?', apvctrlm_by_emp_defines: 'integers?' }],
} as const

/** Who approves each kind of request, level by level. */
export const ExtendedApprovalApproverControl = {
  getApproverControl: action({
    method: 'GET',
    path: '/api/ApprovalApproverControl/Entry/:approval_grp_no',
    right: { routes },
    input: { approval_grp_no: 'integer' },
    reply: type<{ header: ChainHeader; detail: ChainLevel[] }>(),
  }),
  create: action({
    method: 'PUT',
    path: '/api/ApprovalApproverControl/Create',
    writes: ['ApprovalApproverControl'],
    right: { routes, write: true },
    input: sentChain,
    reply: type<SavedChain>(),
  }),
  update: action({
    method: 'PUT',
    path: '/api/ApprovalApproverControl/Create/:apvctrl_no',
    writes: ['ApprovalApproverControl'],
    right: { routes, write: true },
    input: { apvctrl_no: 'integer', ...sentChain },
    reply: type<SavedChain>(),
  }),
  delete: action({
    method: 'DELETE',
    path: '/api/ApprovalApproverControl/Delete/:apvctrl_no',
    writes: ['ApprovalApproverControl'],
    right: { routes, write: true },
    input: { apvctrl_no: 'integer' },
  }),
}
