const transactions = (names: readonly string[]) => names.map((name) => `/Approval/Transaction/${name}`)

/** Screens on which requests are made, followed and decided. */
export const requestScreens: readonly string[] = [
  ...transactions(['Leave', 'LeaveListing', 'ApproverLeaveListing']),
  ...transactions(['ChangeDate', 'ChangeDateListing', 'ApproverChangeDateListing']),
  ...transactions(['TimeAttendanceRequest', 'TimeAttendanceRequestListing', 'TimeAttendanceApproverRequestListing']),
  '/Reports/Approval/Leave',
  '/Reports/Approval/ChangeDate',
]
