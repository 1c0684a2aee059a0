import { useClickOutside } from '@mantine/hooks'
import { IconMenu2 } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { root } from '../../core/root.ts'
import { t } from '../../core/translations.ts'
import logo from '../../images/logo.svg'
import { BarButton } from './BarButton.tsx'
import { KvNotyPopMessage } from './KvNotyPopMessage.tsx'
import { sidebar } from './KvSidebar.tsx'
import styles from './KvTopMenu.module.css'
import { TopMenuTiles } from './TopMenuTiles.tsx'
import { refreshFromLocal, topMenu } from './topMenu.ts'

/** Bar over every page: the logo opens the navigation, the burger the short cuts. */
export const KvTopMenu = observer(function KvTopMenu() {
  const [isOpen, setOpen] = useState(false)
  const close = () => setOpen(false)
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
      <KvNotyPopMessage />
      <div ref={shortcuts}>
        <BarButton
          icon={IconMenu2}
          title={t('Shortcuts')}
          count={topMenu.notifyCount}
          isOpen={isOpen}
          press={() => setOpen(!isOpen)}
        />
        {isOpen && <TopMenuTiles close={close} />}
      </div>
    </header>
  )
})

function toggleSidebar() {
  if (matchMedia('(width < 768px)').matches) sidebar.isOpen = !sidebar.isOpen
  else root.maximized = !root.maximized
}
