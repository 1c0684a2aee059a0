import { Button } from '@mantine/core'
import { observer } from 'mobx-react-lite'
import { ButtonBar } from '../components/entry/ButtonBar.tsx'
import { GraphChoice } from '../components/widgets/GraphChoice.tsx'
import { KvWidgetSettings } from '../components/widgets/KvWidgetSettings.tsx'
import { modalHelper } from '../core/modals.ts'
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
        start={
          <Button variant="default" onClick={() => modalHelper.close(screen.context.modalName)}>
            {t('CLOSE')}
          </Button>
        }
      >
        <Button
          disabled={hasGraphs && !graphs}
          onClick={() => void (hasGraphs ? screen.onClickSaveDashboard() : screen.saveWidgetSetting())}
        >
          {t('SAVE')}
        </Button>
      </ButtonBar>
    </>
  )
})
