import { observer } from 'mobx-react-lite'
import { KvButton } from '../../components/controls/KvButton.tsx'
import { t } from '../../core/translations.ts'
import type ActivateDeviceCtrl from '../../screens/shell/ActivateDeviceCtrl.ts'
import { ActivationSteps } from './ActivationSteps.tsx'

export default observer(function ActivateDeviceModalView({ screen }: { screen: ActivateDeviceCtrl }) {
  const leave = <KvButton title={t('SKIP')} press={() => void screen.skipActivate()} />
  return <ActivationSteps screen={screen} phoneField="inputPhoneNumber" leave={leave} />
})
