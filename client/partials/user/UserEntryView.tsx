import { observer } from 'mobx-react-lite'
import type ExtUserEntryCtrl from '../../screens/masterdata/ExtUserEntryCtrl.ts'
import MasterEntryView from '../core/MasterEntryView.tsx'

/** A user's account. */
export default observer(function UserEntryView({ screen }: { screen: ExtUserEntryCtrl }) {
  return (
    <MasterEntryView
      screen={screen}
      createSendActivation={(user) => screen.createAndSendActivation(user)}
      updateSendActivation={(user) => screen.updateAndSendActivation(user)}
      userUnlockDevice={screen.isLocked ? (user) => screen.userUnlockDevice(user) : undefined}
    />
  )
})
