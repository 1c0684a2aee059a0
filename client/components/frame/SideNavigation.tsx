import { observer } from 'mobx-react-lite'
import { root } from '../../core/root.ts'
import { t } from '../../core/translations.ts'
import { ModuleLinks } from './ModuleLinks.tsx'
import styles from './SideNavigation.module.css'

/** Navigation on the left of wide screens: names with icons, or icons alone. */
export const SideNavigation = observer(function SideNavigation() {
  return (
    <nav className={styles.navigation} aria-label={t('Modules')}>
      <ModuleLinks narrow={!root.maximized} />
      {root.maximized && <footer className={styles.footer}>© KestrovaERP {new Date().getFullYear()}</footer>}
    </nav>
  )
})
