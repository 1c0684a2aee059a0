import { observer } from 'mobx-react-lite'
import { FaultBoundary } from '../components/app/FaultBoundary.tsx'
import { KvMenu } from '../components/menu/KvMenu.tsx'
import { Section } from '../components/widgets/Section.tsx'
import { widgets } from '../components/widgets/widgets.ts'
import { root } from '../core/root.ts'
import { t } from '../core/translations.ts'
import type MainCtrl from '../screens/shell/MainCtrl.ts'
import styles from './MainView.module.css'

export default observer(function MainView({ screen }: { screen: MainCtrl }) {
  // Drawn once everything above the menus is known, so that nothing jumps.
  if (!root.requireUI || !screen.widgets) return null
  return (
    <div className={styles.main}>
      <Widgets screen={screen} />
      {screen.quickAccess.length > 0 && (
        <Section title={t('Quick Access')}>
          <KvMenu menus={screen.quickAccess} together />
        </Section>
      )}
      <Section title={t('Main Menus')}>
        <KvMenu menus={screen.mainMenus} />
      </Section>
    </div>
  )
})

const Widgets = observer(function Widgets({ screen }: { screen: MainCtrl }) {
  if (screen.hasFailed) {
    return (
      <p className={styles.failure}>
        {t('The widgets could not be loaded.')}{' '}
        <button type="button" onClick={() => void screen.loadWidgets()}>
          {t('Retry')}
        </button>
      </p>
    )
  }
  const placed = (screen.widgets ?? []).flatMap(({ tag, ...widget }) => (widgets[tag] ? [{ ...widget, Widget: widgets[tag] }] : []))
  if (!placed.length) return null
  return (
    <div className={styles.widgets}>
      {placed.map(({ Widget, widgetNo, configs, load }) => (
        <FaultBoundary key={load} otherwise={null}>
          <Widget widgetNo={widgetNo} configs={configs} />
        </FaultBoundary>
      ))}
    </div>
  )
})
