import { observer } from 'mobx-react-lite'
import { KvButton } from '../../components/controls/KvButton.tsx'
import { t } from '../../core/translations.ts'
import type MyProfileDeviceActivationCtrl from '../../screens/admin/MyProfileDeviceActivationCtrl.ts'
import { ActivationSteps } from '../shell/ActivationSteps.tsx'

export default observer(function MyProfileDeviceActivateView({ screen }: { screen: MyProfileDeviceActivationCtrl }) {
  const leave = <KvButton title={t('CLOSE')} press={() => screen.closeDeviceActivateModal()} />
  return <ActivationSteps screen={screen} phoneField="inputPhoneNumber2" leave={leave} />
})
