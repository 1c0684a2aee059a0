import { IconLogout, IconUser, type Icon } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { logout } from '../../core/logout.ts'
import { leaveFor } from '../../core/router.ts'
import { t } from '../../core/translations.ts'
import { holdFocus } from '../holdFocus.ts'
import { RouteLink } from '../RouteLink.tsx'
import { useLayer } from '../useLayer.ts'
import { Count } from './BarButton.tsx'
import styles from './TopMenuTiles.module.css'
import { topMenu } from './topMenu.ts'

/** Panel of short cuts that drops from the top bar. */
export const TopMenuTiles = observer(function TopMenuTiles({ close }: { close: () => void }) {
  useLayer(close)
  return (
    <div ref={holdFocus} className={styles.panel} onKeyDown={(event) => event.key === 'Escape' && close()}>
      {topMenu.tiles.map(({ title, locationPath, icon }) => (
        <RouteLink key={title} to={locationPath} opens={close} className={styles.tile}>
          <Face icon={icon} title={t(title)} count={topMenu.counts[title]} />
        </RouteLink>
      ))}
      <RouteLink to="/MyProfile" opens={close} className={styles.tile}>
        <Face icon={IconUser} title={t('My Profile')} />
      </RouteLink>
      <button type="button" className={styles.tile} onClick={() => leaveFor('/Login', () => void logout())}>
        <Face icon={IconLogout} title={t('Log Out')} />
      </button>
    </div>
  )
})

const Face = ({ icon: Icon, title, count = 0 }: { icon: Icon; title: string; count?: number }) => (
  <>
    <span className={styles.icon}>
      <Icon size={24} stroke={1.6} aria-hidden />
      {count > 0 && <Count value={count} />}
    </span>
    {title}
  </>
)
