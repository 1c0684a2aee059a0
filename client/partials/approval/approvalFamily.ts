import type { FamilyMatcher } from '../../core/registry.ts'

const listings = /^Approval((?:Leave|ChangeDate|Ta)(?:Request)?(?:Approver)?Listing|(?:Leave|ChangeDate)Report)Ctrl$/

/** The listings of requests, such as "ApprovalLeaveReportCtrl", and the page that the listing of chains shares. */
export const approvalFamily: FamilyMatcher = (name) => {
  if (name === 'approval/ApproverManagementListingView')
    return { member: 'ApproverManagement', load: () => import('./ApprovalRequestListingView.tsx') }
  const member = listings.exec(name)?.[1]
  return member ? { member, load: () => import('../../screens/approval/RequestListingCtrl.ts') } : undefined
}
