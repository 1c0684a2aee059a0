import { useFocusTrap, useMergedRef } from '@mantine/hooks'
import { observer } from 'mobx-react-lite'
import { useRef } from 'react'
import { events } from '../../core/events.ts'
import { t } from '../../core/translations.ts'
import { holdFocus } from '../holdFocus.ts'
import { useLayer } from '../useLayer.ts'
import styles from './KvSidebar.module.css'
import { ModuleLinks } from './ModuleLinks.tsx'
import { panels } from './panels.ts'

const close = () => events.emit('kvSidebar.closeSidebar')

/** Navigation that slides over the page on narrow screens. A swipe to the left, Escape or a tap beside it closes it. */
export const KvSidebar = observer(function KvSidebar() {
  return panels.isShownSidebar ? <Drawer /> : null
})

function Drawer() {
  const touchedAt = useRef(0)
  useLayer(close)
  return (
    <div className={styles.veil} onClick={close}>
      <nav
        ref={useMergedRef(holdFocus, useFocusTrap())}
        className={styles.drawer}
        aria-label={t('Modules')}
        onClick={(event) => event.stopPropagation()}
        onKeyDown={(event) => event.key === 'Escape' && close()}
        onTouchStart={(event) => (touchedAt.current = event.touches[0]?.clientX ?? 0)}
        onTouchEnd={(event) => (event.changedTouches[0]?.clientX ?? 0) < touchedAt.current - 50 && close()}
      >
        <ModuleLinks all />
      </nav>
    </div>
  )
}
