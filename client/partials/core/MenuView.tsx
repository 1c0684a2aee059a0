import { VisuallyHidden } from '@mantine/core'
import { observer } from 'mobx-react-lite'
import { Hint } from '../../components/Hint.tsx'
import { KvMenu } from '../../components/menu/KvMenu.tsx'
import { root } from '../../core/root.ts'
import { t } from '../../core/translations.ts'
import type CoreMenuCtrl from '../../screens/shell/CoreMenuCtrl.ts'
import styles from './MenuView.module.css'

const onlyOnPhones = 'Nothing in this menu opens in a browser. To clock in or out, use the app on your phone.'

/** Clocks are the only screens that a browser leaves out. */
const isClockMenu = (path: string) => path.startsWith('/HumanResource') && !root.isDeviceShell

export default observer(function MenuView({ screen }: { screen: CoreMenuCtrl }) {
  return (
    screen.menuList && (
      <div className={styles.menu}>
        <VisuallyHidden component="h1">{t(screen.context.path.split('/').at(-1)!)}</VisuallyHidden>
        {screen.menuList.length ? (
          <KvMenu menus={screen.menuList} />
        ) : (
          <Hint text={isClockMenu(screen.context.path) ? onlyOnPhones : 'Data not found'} />
        )}
      </div>
    )
  )
})
