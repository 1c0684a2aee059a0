/** What tests of the planners' screens prepare in the real service; only this folder may import from there. */
export { addTeam } from '../../service/testing/addTeam.ts'
export { letStaffHold } from '../../service/testing/letStaffHold.ts'
export type { Caller } from '../../service/testing/openTestService.ts'
