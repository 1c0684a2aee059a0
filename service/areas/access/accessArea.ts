import { accessResources } from '../../../common/actions/access/accessResources.ts'
import { notFound } from '../../core/appError.ts'
import { sql } from '../../database/sql.ts'
import { defineArea } from '../defineArea.ts'
import { accountRule } from './accountRule.ts'
import { activationHandlers, forgottenPasswordHandlers, resetPasswordHandlers } from './activationHandlers.ts'
import { deviceHandlers, oneTimePasswordHandlers } from './deviceHandlers.ts'
import { profileHandlers } from './profileHandlers.ts'
import { grantRule, leftOutRule } from './grantRules.ts'
import { roleHandlers } from './roleHandlers.ts'
import { roleRule } from './roleRule.ts'
import { employeeChoiceHandlers, userHandlers } from './userHandlers.ts'
import { signStationIn } from './sessions.ts'
import { userRule } from './userRule.ts'

/** Sign-in, users, phones and rights. */
export const accessArea = defineArea({
  resources: accessResources,
  handlers: {
    ExtendedEmployee: employeeChoiceHandlers,
    ExtendedOneTimePwd: oneTimePasswordHandlers,
    ExtendedUser: { ...deviceHandlers, ...userHandlers },
    MyProfile: profileHandlers,
    ResetPassword: resetPasswordHandlers,
    RoleControl: roleHandlers,
    StationSignIn: { open: signStationIn },
    UnansweredEntry: { find: () => Promise.reject(notFound()) },
    UserActivation: activationHandlers,
    UserResetPassword: forgottenPasswordHandlers,
  },
  rules: {
    Employee: accountRule,
    Role: roleRule,
    RoleComponentMap: leftOutRule,
    RoleRouteMap: grantRule,
    /** Whoever looks up the sign-ins needn't see all renewals of a month. */
    Tokens: { within: () => sql`(tkn_replace_date is null or tkn_expire_date > now())` },
    User: userRule,
  },
})
