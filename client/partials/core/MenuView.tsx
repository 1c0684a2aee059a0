import { observer } from 'mobx-react-lite'
import { KvMenu } from '../../components/menu/KvMenu.tsx'
import type CoreMenuCtrl from '../../screens/shell/CoreMenuCtrl.ts'
import styles from './MenuView.module.css'

export default observer(function MenuView({ screen }: { screen: CoreMenuCtrl }) {
  return (
    screen.menuList && (
      <div className={styles.menu}>
        <KvMenu menus={screen.menuList} />
      </div>
    )
  )
})
