import { IconLockOpen } from '@tabler/icons-react'
import { notyHelper } from '../../core/notices.ts'
import { t } from '../../core/translations.ts'
import type { Row } from '../../forms/tableConfig.ts'
import { RowCall } from './RowCall.tsx'

/** Releases the phone of a listed user, so that a colleague can bind it. He can't clock in by it from then on. */
export const KvUnlock = ({ row, tried }: { row: Row; tried: () => void }) => (
  <RowCall
    title="UNLOCK"
    icon={IconLockOpen}
    disabled={!row.user_device}
    model="ExtendedUser"
    method="unlockUser"
    input={{ user_no: row.user_no }}
    confirm={() => askToUnlock(row)}
    tried={tried}
  />
)

const question = 'Release the phone of {{user}}? It must be activated again before it can be used to clock in.'

const askToUnlock = ({ user_login_name }: Row) =>
  new Promise<boolean>((answer) => {
    const buttons = [
      { text: t('Yes'), press: () => answer(true) },
      { text: t('No'), press: () => answer(false) },
    ]
    const text = t(question, { user: user_login_name })
    notyHelper.notify(text, 'alert', { timeout: false, buttons })
  })
