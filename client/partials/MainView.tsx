import { VisuallyHidden } from '@mantine/core'
import { observer } from 'mobx-react-lite'
import { FaultBoundary } from '../components/app/FaultBoundary.tsx'
import { KvWgtMainMenus } from '../components/widgets/KvWgtMainMenus.tsx'
import { KvWgtQuickAccess } from '../components/widgets/KvWgtQuickAccess.tsx'
import { widgets } from '../components/widgets/widgets.ts'
import { root } from '../core/root.ts'
import { t } from '../core/translations.ts'
import type MainCtrl from '../screens/shell/MainCtrl.ts'
import styles from './MainView.module.css'

export default observer(function MainView({ screen }: { screen: MainCtrl }) {
  const { shown, hasFailed } = screen
  const { opened, quickAccess } = shown
  // Drawn once everything above the menus is known, so that nothing jumps.
  if (!root.requireUI || !opened || !quickAccess || !(shown.widgets || hasFailed)) return null
  const placed = shown.widgets?.flatMap(({ tag, ...widget }) =>
    widgets[tag] ? [{ ...widget, Widget: widgets[tag] }] : [],
  )
  return (
    <div className={styles.main}>
      <VisuallyHidden component="h1">{t('Main')}</VisuallyHidden>
      {hasFailed && (
        <p className={styles.failure}>
          {t('The widgets could not be loaded.')}{' '}
          <button type="button" onClick={() => void screen.loadWidgets()}>
            {t('Retry')}
          </button>
        </p>
      )}
      {Boolean(placed?.length) && (
        <div className={styles.widgets}>
          {placed?.map(({ Widget, ...widget }) => (
            // Other settings build the widget afresh.
            <FaultBoundary key={`${widget.widgetNo} ${widget.text}`} otherwise={null}>
              <Widget {...widget} opened={opened} quickAccess={quickAccess} />
            </FaultBoundary>
          ))}
        </div>
      )}
      {quickAccess.length > 0 && !placed?.some(({ Widget }) => Widget === KvWgtQuickAccess) && (
        <KvWgtQuickAccess quickAccess={quickAccess} />
      )}
      <KvWgtMainMenus menuList={shown.mainMenus} />
    </div>
  )
})
