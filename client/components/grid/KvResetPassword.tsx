import { IconRefresh } from '@tabler/icons-react'
import type { Row } from '../../forms/tableConfig.ts'
import { RowCall } from './RowCall.tsx'

/** Resets the password of a listed user, once his e-mail address is confirmed. */
export const KvResetPassword = ({ row }: { row: Row }) => (
  <RowCall
    title="Reset password"
    icon={IconRefresh}
    disabled={!Number(row.user_email_confirm)}
    model="ResetPassword"
    method="resetUserPassword"
    input={{ user_no: row.user_no }}
    // He may look for it at a changed address, which counts only once he has confirmed it.
    values={{ email: row.user_email ?? '' }}
    failed="Reset password error: "
  />
)
