import { IconChevronRight, IconFileText, IconFolder } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { Fragment, useState } from 'react'
import { observable } from 'mobx'
import { KvButton } from '../../components/controls/KvButton.tsx'
import { KvToggleButton } from '../../components/controls/KvToggleButton.tsx'
import { KvMenu } from '../../components/menu/KvMenu.tsx'
import { RouteLink } from '../../components/RouteLink.tsx'
import type { MenuItem } from '../../core/reduceMenus.ts'
import { t } from '../../core/translations.ts'
import type { MenuWalk } from '../../screens/sample/MenuWalk.ts'
import type SampleCtrl from '../../screens/sample/SampleCtrl.ts'
import type { SampleGroup } from './sample.ts'
import styles from './menuSamples.module.css'
import tileGround from './tileGround.svg'

interface Props {
  screen: SampleCtrl
}

const TreeSample = observer(({ screen: { menuWalk } }: Props) => (
  <>
    <p className={styles.buttons}>
      <KvButton title="COLLAPSE" press={() => menuWalk.foldAll(false)} />
      <KvButton title="EXPAND" press={() => menuWalk.foldAll(true)} />
    </p>
    <Branch walk={menuWalk} />
  </>
))

/** The entries below a menu, each with its own ones beneath while it is unfolded. */
const Branch = observer(({ walk, menu }: { walk: MenuWalk; menu?: MenuItem }) => (
  <ul className={styles.entries} id={menu && `menu${menu.id}child`}>
    {walk.below(menu).map((item) => {
      const isOpen = walk.unfolded.has(item.id)
      return (
        <li key={item.id}>
          <Entry item={item} press={() => walk.fold(item)} isOpen={isOpen} />
          {isOpen && <Branch walk={walk} menu={item} />}
        </li>
      )
    })}
  </ul>
))

const ListSample = observer(({ screen: { menuWalk } }: Props) => {
  const { stackedMenuPath, selectedMenu } = menuWalk
  const path = ['ROOT', ...stackedMenuPath.map(({ title }) => t(title))]
  return (
    <>
      <nav className={styles.path} aria-label="USER'S MENU">
        {path.map((title, at) => (
          <Fragment key={at}>
            {at > 0 && ' / '}
            {at === path.length - 1 ? (
              <strong>{title}</strong>
            ) : (
              <button type="button" onClick={() => menuWalk.popMenu(at - 1)}>
                {title}
              </button>
            )}
          </Fragment>
        ))}
      </nav>
      <ul data-walked className={styles.entries}>
        {selectedMenu.map((item) => (
          <li key={item.id}>
            <Entry item={item} press={() => menuWalk.showMenu(item)} />
          </li>
        ))}
      </ul>
    </>
  )
})

/** A menu opens; a screen offers its links. */
function Entry({ item, press, isOpen }: { item: MenuItem; press: () => void; isOpen?: boolean }) {
  const title = t(item.title)
  if (item.kind === 'directory') {
    return (
      <button type="button" className={styles.menu} aria-expanded={isOpen} onClick={press}>
        <IconFolder size={18} stroke={1.6} aria-hidden />
        {title}
        <IconChevronRight size={14} stroke={1.6} aria-hidden />
      </button>
    )
  }
  return (
    <span className={styles.screen}>
      <IconFileText size={16} stroke={1.6} aria-hidden />
      {title}
      {item.actions?.map((link) => (
        <RouteLink key={link.locationPath} to={link.locationPath}>
          {t(link.title)}
        </RouteLink>
      ))}
    </span>
  )
}

const customTiles = ['TimeAttendanceQR', 'TimeAttendance'].map(
  (name, place): MenuItem => ({
    id: -1 - place,
    title: `Custom ${name}`,
    parent: 0,
    subMenu: 0,
    kind: 'document',
    locationPath: `/HumanResource/Transaction/${name}`,
    favorite: { active: false, selected: false },
    customStyle: { color: '#222222', image: tileGround, icon: place ? 'glyphicon-action-language' : '' },
  }),
)

/** The modules, and the screens of the first level below one of them. */
const MenuSample = observer(({ screen: { menuWalk: walk } }: Props) => {
  const modules = walk.below()
  const [level] = modules.flatMap((module) => walk.below(module))
  return modules.length > 0 && <KvMenu menus={[...customTiles, ...modules, ...(level ? walk.below(level) : [])]} />
})

function SwitchSample({ screen }: Props) {
  const [view] = useState(() => observable<Record<string, unknown>>({ menuTreeMode: true }))
  return (
    <>
      <label className={styles.buttons}>
        <KvToggleButton name="toggle-one" record={view} field="menuTreeMode" label="Tree" />
        Tree
      </label>
      <Chosen view={view} screen={screen} />
    </>
  )
}

const Chosen = observer(({ view, screen }: Props & { view: Record<string, unknown> }) =>
  view.menuTreeMode ? <TreeSample screen={screen} /> : <ListSample screen={screen} />,
)

export const menuSamples: SampleGroup = {
  TreeViewMenu: { title: 'Tree View Menu', heading: 'TREE VIEW MENU', Content: TreeSample },
  GridViewMenu: { title: 'Grid View Menu', heading: 'GRID VIEW MENU', Content: ListSample },
  ViewSwitchableMenu: { title: 'View Switchable Menu', heading: 'VIEW SWITCHABLE MENU', Content: SwitchSample },
  MenuView: { title: 'Menu Grid', component: 'KvMenu', Content: MenuSample },
}
