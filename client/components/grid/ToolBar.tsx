import { ActionIcon, Button, Menu, TextInput } from '@mantine/core'
import {
  IconAdjustmentsHorizontal,
  IconChartBar,
  IconInfoCircle,
  IconPlus,
  IconSearch,
  IconSettings,
  IconTable,
} from '@tabler/icons-react'
import { runInAction } from 'mobx'
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { redirect } from '../../core/router.ts'
import { t } from '../../core/translations.ts'
import type { ToolBarItem } from '../../forms/tableConfig.ts'
import { NamedIcon } from '../menu/NamedIcon.tsx'
import { PageHeading } from '../PageHeading.tsx'
import { CopyMenu } from './CopyMenu.tsx'
import type { GridState } from './GridState.ts'
import styles from './ToolBar.module.css'

export interface Panels {
  isSearchOpen: boolean
  isInfoOpen: boolean
}

interface Props {
  grid: GridState
  panels: Panels
  toggle: (panel: keyof Panels) => void
  title?: string
  kind?: string
  toolbarCustomMethod?: (item: ToolBarItem) => void
}

/** Title, search and the grid's other tools on one line. */
export const ToolBar = observer(function ToolBar({ grid, panels, toggle, title, kind, toolbarCustomMethod }: Props) {
  const { toolBar } = grid.options
  const entry = grid.addPath
  const { search, quickSearch, table, chart, info, customDropDown, copyTo } = toolBar ?? {}
  const hasTools = [entry, table, chart, info, customDropDown, copyTo].some(Boolean)
  const tools = (
    <>
      {search && (
        <div className={styles.search}>
          <Button
            variant={panels.isSearchOpen ? 'light' : 'default'}
            className={styles.toggle}
            leftSection={<IconAdjustmentsHorizontal size={18} stroke={1.8} aria-hidden />}
            aria-expanded={panels.isSearchOpen}
            aria-label={t('Search Options')}
            onClick={() => toggle('isSearchOpen')}
          >
            <span className={styles.wide}>{t('Search Options')}</span>
          </Button>
          {quickSearch && <QuickSearch grid={grid} />}
        </div>
      )}
      {hasTools && (
        <div className={styles.tools}>
          {customDropDown && (
            <ChoiceMenu icon={customDropDown.icon} items={customDropDown.lists} choose={toolbarCustomMethod} />
          )}
          {copyTo && <CopyMenu {...copyTo} grid={copyTo.id ? undefined : grid} />}
          {entry && (
            <ActionIcon
              variant="filled"
              className={styles.entry}
              aria-label={t('Add')}
              title={t('Add')}
              style={{ visibility: grid.isRightKnown ? undefined : 'hidden' }}
              onClick={() => redirect(entry)}
            >
              <IconPlus size={20} stroke={1.8} aria-hidden />
            </ActionIcon>
          )}
          {table && (
            <Tool
              title="Table"
              icon={<IconTable size={18} stroke={1.6} />}
              isOn={grid.isTable}
              press={() => runInAction(() => (grid.isTable = true))}
            />
          )}
          {chart && (
            <Tool
              title="Chart"
              icon={<IconChartBar size={18} stroke={1.6} />}
              isOn={!grid.isTable}
              press={() => runInAction(() => (grid.isTable = false))}
            />
          )}
          {info && (
            <Tool
              title="Information"
              icon={<IconInfoCircle size={18} stroke={1.6} />}
              isOn={panels.isInfoOpen}
              press={() => toggle('isInfoOpen')}
            />
          )}
        </div>
      )}
    </>
  )
  if (title) {
    return (
      <div className={styles.heading}>
        <PageHeading title={title} kind={kind}>
          {(search || hasTools) && <div className={styles.together}>{tools}</div>}
        </PageHeading>
      </div>
    )
  }
  return search || hasTools ? <div className={styles.bar}>{tools}</div> : null
})

const QuickSearch = observer(function QuickSearch({ grid }: { grid: GridState }) {
  return (
    <form
      role="search"
      className={styles.quick}
      onSubmit={(event) => {
        event.preventDefault()
        void grid.searchQuickly()
      }}
    >
      <TextInput
        name="listingSearch"
        type="search"
        enterKeyHint="search"
        aria-label={t('Search')}
        leftSection={<IconSearch size={18} stroke={1.6} aria-hidden />}
        value={grid.quickSearch.q}
        onChange={(event) => runInAction(() => (grid.quickSearch.q = event.currentTarget.value))}
      />
    </form>
  )
})

function Tool({ title, icon, isOn, press }: { title: string; icon: ReactNode; isOn: boolean; press: () => void }) {
  return (
    <ActionIcon
      variant={isOn ? 'light' : 'default'}
      className={styles.toggle}
      aria-label={t(title)}
      title={t(title)}
      aria-pressed={isOn}
      onClick={press}
    >
      {icon}
    </ActionIcon>
  )
}

/** Items to tick; the menu stays open meanwhile. */
export const ChoiceMenu = observer(function ChoiceMenu({
  icon,
  items,
  choose,
}: {
  icon?: string
  items: readonly ToolBarItem[]
  choose?: (item: ToolBarItem) => void
}) {
  return (
    <Menu position="bottom-end" closeOnItemClick={false}>
      <Menu.Target>
        <ActionIcon variant="default" aria-label={t('Settings')} title={t('Settings')}>
          {icon ? <NamedIcon name={icon} /> : <IconSettings size={18} stroke={1.6} aria-hidden />}
        </ActionIcon>
      </Menu.Target>
      <Menu.Dropdown>
        {items.flatMap((item) => [
          item.section && <Menu.Label key={`above ${item.id}`}>{t(item.section)}</Menu.Label>,
          <Menu.CheckboxItem
            key={item.id}
            checked={item.value}
            disabled={item.disabled}
            onChange={() => choose?.(item)}
          >
            {t(item.display)}
          </Menu.CheckboxItem>,
        ])}
      </Menu.Dropdown>
    </Menu>
  )
})
