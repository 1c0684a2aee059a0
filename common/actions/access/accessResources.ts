/*
 * Gathers the access actions into one object, keyed by the name of their resource. A new resource
 * needs both its import and its entry in the object.
 */
import { MyProfile } from './myProfile.ts'
import { RoleControl } from './roleControl.ts'
import { StationSignIn } from './stationSignIn.ts'
import { ExtendedEmployee, ExtendedOneTimePwd, ExtendedUser } from './user.ts'
import { UnansweredEntry } from './unansweredEntry.ts'
import { ResetPassword, UserActivation, UserResetPassword } from './userActivation.ts'

export const accessResources = {
  ExtendedEmployee,
  ExtendedOneTimePwd,
  ExtendedUser,
  MyProfile,
  ResetPassword,
  RoleControl,
  StationSignIn,
  UnansweredEntry,
  UserActivation,
  UserResetPassword,
}
