import { observer } from 'mobx-react-lite'
import { t } from '../../core/translations.ts'
import type ExtUserEntryCtrl from '../../screens/masterdata/ExtUserEntryCtrl.ts'
import MasterEntryView from '../core/MasterEntryView.tsx'

/** A user's account. */
export default observer(function UserEntryView({ screen }: { screen: ExtUserEntryCtrl }) {
  const { isMailRefused, waitingEmail } = screen
  return (
    <MasterEntryView
      screen={screen}
      notice={
        isMailRefused
          ? t('The activation e-mail could not be sent. Please check the address and send it again.')
          : waitingEmail &&
            t('{{email}} counts once its owner has opened the link that was sent there.', { email: waitingEmail })
      }
      createSendActivation={(user) => screen.createAndSendActivation(user)}
      updateSendActivation={(user) => screen.updateAndSendActivation(user)}
      userUnlockDevice={screen.isLocked ? (user) => screen.userUnlockDevice(user) : undefined}
    />
  )
})
