import { observer } from 'mobx-react-lite'
import type { MenuItem } from '../../core/reduceMenus.ts'
import type { RouteCounter } from '../../core/store/menuRecords.ts'
import { compareTexts } from '../../core/translations.ts'
import { KvMenuItem } from './KvMenuItem.tsx'
import styles from './KvMenu.module.css'

interface Props {
  menus: readonly (MenuItem | RouteCounter)[]
  /** Order within a group; by the title shown when absent. A minus sign in front puts the highest first. */
  orderBy?: 'title' | 'recent' | '-counter'
  /** One list in place of one per group, as on the main page. */
  together?: boolean
}

/** Menu entries in columns that are read downwards: menus first, then screens with links, then the others. */
export const KvMenu = observer(function KvMenu({ menus, orderBy = 'title', together }: Props) {
  const groups = [
    menus.filter(({ kind }) => kind === 'directory'),
    menus.filter(({ kind, actions }) => kind === 'document' && actions),
    menus.filter(({ kind, actions }) => kind === 'document' && !actions),
  ].map((group) => group.toSorted(compare[orderBy]))
  return (together ? [groups.flat()] : groups).map(
    (group, place) => group.length > 0 && <Group key={place} items={group} />,
  )
})

const compare: Record<
  NonNullable<Props['orderBy']>,
  (a: MenuItem & Partial<RouteCounter>, b: MenuItem & Partial<RouteCounter>) => number
> = {
  title: (a, b) => compareTexts(a.title, b.title),
  recent: (a, b) => (a.recent ?? 0) - (b.recent ?? 0),
  '-counter': (a, b) => (b.counter ?? 0) - (a.counter ?? 0),
}

function Group({ items }: { items: MenuItem[] }) {
  const rows = { '--rows3': Math.ceil(items.length / 3), '--rows2': Math.ceil(items.length / 2) }
  return (
    <ul className={styles.group} style={rows as React.CSSProperties}>
      {items.map((item) => (
        <KvMenuItem key={item.id} item={item} />
      ))}
    </ul>
  )
}
