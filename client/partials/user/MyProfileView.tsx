import { observer } from 'mobx-react-lite'
import { KvDataEntry } from '../../components/entry/KvDataEntry.tsx'
import { t } from '../../core/translations.ts'
import type MyProfileCtrl from '../../screens/admin/MyProfileCtrl.ts'

export default observer(function MyProfileView({ screen }: { screen: MyProfileCtrl }) {
  const { user, tabDefs, offersActivation } = screen
  if (!user) return null
  return (
    <KvDataEntry
      pageTitle="My Profile"
      tabDefs={tabDefs}
      rowData={user}
      allowUpdate
      update={() => screen.update()}
      faceRegisButton
      faceRegisFn={() => void screen.faceRegistration()}
      profileDeviceActivate={offersActivation ? () => screen.activeUserDevice() : undefined}
    >
      {user.user_new_email && (
        <p role="status">
          {t('Follow the link that was sent to {{email}} to confirm it.', { email: user.user_new_email })}
        </p>
      )}
    </KvDataEntry>
  )
})
