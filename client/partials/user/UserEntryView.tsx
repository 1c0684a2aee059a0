import { observer } from 'mobx-react-lite'
import { t } from '../../core/translations.ts'
import type ExtUserEntryCtrl from '../../screens/masterdata/ExtUserEntryCtrl.ts'
import MasterEntryView from '../core/MasterEntryView.tsx'

/** A user's account. */
export default observer(function UserEntryView({ screen }: { screen: ExtUserEntryCtrl }) {
  return (
    <MasterEntryView
      screen={screen}
      notice={
        screen.isMailRefused
          ? t('The activation e-mail could not be sent. Please check the address and send it again.')
          : undefined
      }
      createSendActivation={(user) => screen.createAndSendActivation(user)}
      updateSendActivation={(user) => screen.updateAndSendActivation(user)}
      userUnlockDevice={screen.isLocked ? (user) => screen.userUnlockDevice(user) : undefined}
    />
  )
})
