import { MyProfile } from './myProfile.ts'
import { RoleControl } from './roleControl.ts'
import { ExtendedOneTimePwd, ExtendedUser } from './user.ts'
import { ResetPassword, UserActivation, UserResetPassword } from './userActivation.ts'

export const accessResources = {
  ExtendedOneTimePwd,
  ExtendedUser,
  MyProfile,
  ResetPassword,
  RoleControl,
  UserActivation,
  UserResetPassword,
}
