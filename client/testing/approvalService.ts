// Screens reach the service's own test helpers only through this folder.
export { type Approvals, openApprovals } from '../../service/testing/openApprovals.ts'
