import { Menu, Tabs } from '@mantine/core'
import { IconChevronDown, type Icon } from '@tabler/icons-react'
import { isObservable, runInAction } from 'mobx'
import { observer } from 'mobx-react-lite'
import { type ReactNode, useState } from 'react'
import { t } from '../../core/translations.ts'
import styles from './KvTabGroup.module.css'

export interface KvTabChild {
  /** Translation key. */
  title: string
  icon?: Icon
  disabled?: boolean
  /** Shown while the pane is chosen. */
  content?: ReactNode
}

export interface KvTabHead extends KvTabChild {
  /** The pane that shows. The group follows its changes, and writes the user's choice into observable heads. */
  selected?: boolean
  /** Panes behind a menu; one with `divider` is a line between them. */
  children?: readonly (KvTabChild & { divider?: boolean })[]
  /** Actions behind a menu, for a head without panes of its own. */
  dropDown?: readonly { title: string; press: () => void }[]
}

/** A strip of tabs over the pane that is chosen. */
export const KvTabGroup = observer(function KvTabGroup({
  id,
  tabs,
  changed,
}: {
  id: string
  tabs: readonly KvTabHead[]
  changed?: (title: string) => void
}) {
  const wanted = idOf(tabs.find(({ selected }) => selected))
  const [chosen, setChosen] = useState(wanted)
  const [followed, setFollowed] = useState(wanted)
  if (wanted !== followed) {
    setFollowed(wanted)
    const isWithin = tabs.some((head) => idOf(head) === wanted && holds(head, chosen))
    if (wanted && !isWithin) setChosen(wanted)
  }
  const choose = (head: KvTabHead, pane: KvTabChild = head) => {
    setChosen(pane === head ? idOf(head) : idOf(pane, 's'))
    runInAction(() => {
      for (const one of tabs) if (isObservable(one)) one.selected = one === head
    })
    changed?.(pane.title)
  }
  return (
    <Tabs id={id} value={chosen ?? null} keepMounted={false}>
      <Tabs.List className={styles.strip}>
        {tabs.map((head) => {
          const { title, icon: Icon, disabled, children, dropDown } = head
          const isChosen = holds(head, chosen)
          const hasMenu = !disabled && Boolean(children?.length || dropDown?.length)
          const tab = (
            <Tabs.Tab
              key={title}
              value={idOf(head)!}
              disabled={disabled}
              data-active={isChosen || undefined}
              leftSection={Icon && <Icon size={18} stroke={1.6} aria-hidden />}
              rightSection={hasMenu && <IconChevronDown size={14} stroke={1.6} aria-hidden />}
              onClick={() => !hasMenu && choose(head)}
            >
              {t(title)}
            </Tabs.Tab>
          )
          if (!hasMenu) return tab
          return (
            <Menu key={title} position="bottom-start">
              <Menu.Target>{tab}</Menu.Target>
              <Menu.Dropdown>
                {children?.map((child) =>
                  child.divider ? (
                    <Menu.Divider key={child.title} />
                  ) : (
                    <Menu.Item
                      key={child.title}
                      leftSection={child.icon && <child.icon size={18} stroke={1.6} aria-hidden />}
                      disabled={child.disabled}
                      onClick={() => choose(head, child)}
                    >
                      {t(child.title)}
                    </Menu.Item>
                  ),
                )}
                {!children?.length &&
                  dropDown?.map((item) => (
                    <Menu.Item key={item.title} onClick={item.press}>
                      {t(item.title)}
                    </Menu.Item>
                  ))}
              </Menu.Dropdown>
            </Menu>
          )
        })}
      </Tabs.List>
      {tabs.map((head) => {
        const child = head.children?.find((one) => chosen === idOf(one, 's'))
        const isShown = chosen === idOf(head) || child
        return (
          isShown && (
            <div key={head.title} role="tabpanel" aria-label={t((child ?? head).title)} className={styles.pane}>
              {head.content}
              {child?.content}
            </div>
          )
        )
      })}
    </Tabs>
  )
})

const holds = (head: KvTabHead, id: string | undefined) =>
  id === idOf(head) || head.children?.some((child) => id === idOf(child, 's'))

/** "tSales_by Store" for a head, with "s" the id of a pane behind its menu. */
const idOf = (pane: KvTabChild | undefined, kind = '') => pane && `t${kind}${pane.title.replace(' ', '_')}`
