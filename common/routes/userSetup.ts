const menu = '/SetupUtilities/UserSetup'

/** Routes that decide who may do what with users and grants. */
export const userSetup = {
  user: `${menu}/User`,
  /** Its holders reach every user. */
  userListing: `${menu}/UserListing`,
  byDepartment: `${menu}/UserByDepartment`,
  byDepartmentListing: `${menu}/UserByDepartmentListing`,
  byBranchListing: `${menu}/UserByBranchListing`,
  /** With full rights here a user is an administrator. */
  grants: `${menu}/Authorization/RoleAuthorizationListing`,
} as const
