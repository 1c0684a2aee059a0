import { useClickOutside } from '@mantine/hooks'
import { IconMenu2 } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { lazy, Suspense, useEffect } from 'react'
import { events } from '../../core/events.ts'
import { root } from '../../core/root.ts'
import { t } from '../../core/translations.ts'
import logo from '../../images/logo.svg'
import { BarButton } from './BarButton.tsx'
import { KvNotyPopMessage } from './KvNotyPopMessage.tsx'
import styles from './KvTopMenu.module.css'
import { panels } from './panels.ts'
import { TopMenuTiles } from './TopMenuTiles.tsx'
import { refreshFromLocal, topMenu } from './topMenu.ts'

// Only the component gallery has such menus.
const ActionMenus = lazy(() => import('../ActionMenus.tsx'))

/** Bar over every page: the logo opens the navigation, the burger the short cuts. */
export const KvTopMenu = observer(function KvTopMenu() {
  const isOpen = panels.isShownMenus
  const shortcuts = useClickOutside<HTMLDivElement>(close)
  useEffect(() => void refreshFromLocal(), [])
  return (
    <header className={styles.bar}>
      <button
        type="button"
        className={styles.logo}
        title={t('Show or hide the menu')}
        aria-label={`Kestrova: ${t('Show or hide the menu')}`}
        onClick={toggleSidebar}
      >
        <img src={logo} alt="" />
        <span>KESTROVA</span>
      </button>
      <strong className={styles.company}>{root.compName}</strong>
      <Suspense>{root.actionMenus && <ActionMenus menus={root.actionMenus} />}</Suspense>
      {!root.isStation && <KvNotyPopMessage />}
      <div ref={shortcuts}>
        <BarButton
          icon={IconMenu2}
          title={t('Shortcuts')}
          count={topMenu.notifyCount}
          isOpen={isOpen}
          press={toggleTopMenus}
        />
        {isOpen && <TopMenuTiles close={close} />}
      </div>
    </header>
  )
})

const toggleTopMenus = () => events.emit('kvTopMenu.toggleTopMenus')
const close = () => events.emit('kvTopMenu.closeTopMenus')

function toggleSidebar() {
  if (matchMedia('(width < 768px)').matches) events.emit('kvSidebar.toggleSidebar')
  else root.maximized = !root.maximized
}
