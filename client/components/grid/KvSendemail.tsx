import { IconMail } from '@tabler/icons-react'
import type { Row } from '../../forms/tableConfig.ts'
import { RowCall } from './RowCall.tsx'

/** Sends the activation e-mail to a listed user who hasn't confirmed his address yet. */
export const KvSendemail = ({ row, tried }: { row: Row; tried: () => void }) => (
  <RowCall
    title="Send activation e-mail"
    icon={IconMail}
    disabled={Boolean(Number(row.user_email_confirm))}
    model="UserActivation"
    method="getUserActivation"
    input={{ userID: row.user_no }}
    tried={tried}
  />
)
