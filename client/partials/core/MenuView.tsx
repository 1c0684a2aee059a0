import { VisuallyHidden } from '@mantine/core'
import { observer } from 'mobx-react-lite'
import { Hint } from '../../components/Hint.tsx'
import { KvMenu } from '../../components/menu/KvMenu.tsx'
import { t } from '../../core/translations.ts'
import type CoreMenuCtrl from '../../screens/shell/CoreMenuCtrl.ts'
import styles from './MenuView.module.css'

export default observer(function MenuView({ screen }: { screen: CoreMenuCtrl }) {
  return (
    screen.menuList && (
      <div className={styles.menu}>
        <VisuallyHidden component="h1">{t(screen.context.path.split('/').at(-1)!)}</VisuallyHidden>
        {screen.menuList.length ? <KvMenu menus={screen.menuList} /> : <Hint text="Data not found" />}
      </div>
    )
  )
})
