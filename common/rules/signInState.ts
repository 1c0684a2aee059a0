/** Whether a user may sign in, and if not, why; his record tells it. */
export const signInState = { open: 1, userInactive: 2, employeeInactive: 3, employeeLeft: 4 } as const
