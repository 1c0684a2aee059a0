import { observer } from 'mobx-react-lite'
import { KvButton } from '../components/controls/KvButton.tsx'
import { ButtonBar } from '../components/entry/ButtonBar.tsx'
import { GraphChoice } from '../components/widgets/GraphChoice.tsx'
import { KvWidgetSettings } from '../components/widgets/KvWidgetSettings.tsx'
import { closeModalPage } from '../core/leaving.ts'
import { t } from '../core/translations.ts'
import type WidgetConfigModalCtrl from '../screens/shell/WidgetConfigModalCtrl.ts'

export default observer(function WidgetConfigModalView({ screen }: { screen: WidgetConfigModalCtrl }) {
  const { widget, configs, hasGraphs, graphs, chosen } = screen
  return (
    <>
      {hasGraphs && graphs && (
        <GraphChoice graphs={graphs} chosen={chosen} toggle={(number) => screen.onClickDashboard(number)} />
      )}
      {!hasGraphs && <KvWidgetSettings target={widget.widget_component_tag} configs={configs} />}
      <ButtonBar
        isModal
        start={<KvButton title={t('CLOSE')} press={() => closeModalPage(screen.context.modalName!)} />}
      >
        <KvButton
          title={t('SAVE')}
          mode="primary"
          disabled={hasGraphs && !graphs}
          press={() => void (hasGraphs ? screen.onClickSaveDashboard() : screen.saveWidgetSetting())}
        />
      </ButtonBar>
    </>
  )
})
