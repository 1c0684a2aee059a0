import { Button } from '@mantine/core'
import { IconPlus } from '@tabler/icons-react'
import { compareShallow, reaction } from 'mobx'
import { observer } from 'mobx-react-lite'
import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { loadParts, t } from '../../core/translations.ts'
import type { TableConfig, ToolBarItem } from '../../forms/tableConfig.ts'
import { usePageScreen } from '../pageScreen.ts'
import { CardView } from './CardView.tsx'
import { type ChartData, ChartView } from './ChartView.tsx'
import { EmptyText } from './EmptyText.tsx'
import { type GridOperations, GridState } from './GridState.ts'
import styles from './KvGridTable.module.css'
import { Pager } from './Pager.tsx'
import { Placeholder } from './Placeholder.tsx'
import { SearchPanel } from './SearchPanel.tsx'
import { TableView } from './TableView.tsx'
import { type Panels, ToolBar } from './ToolBar.tsx'
import { useNarrow } from './useNarrow.ts'
import { useWidth } from './useWidth.ts'

export interface GridProps extends GridOperations {
  tableConfig: TableConfig
  /** Title of the page, on the line of the tool bar, and in small type what kind of page it is. */
  title?: string
  kind?: string
  /** Takes the whole page: head and pager stay in place while the rows scroll between them. */
  fills?: boolean
  /** Facts about the rows, in a strip above them. */
  info?: ReactNode
  subInfo?: ReactNode
  /** Makes the chart that the tool bar switches to. */
  chartData?: () => ChartData
  /** Or a chart that the page draws itself. */
  chart?: ReactNode
  toolbarCustomMethod?: (item: ToolBarItem) => void
  /** The page's own table, for a grid that only lends it search panel and tool bar. */
  children?: ReactNode
}

void loadParts('Grid')

/** Every list of rows: searched, sorted and paged, as a table, as cards on narrow screens, or as a chart. */
export const KvGridTable = observer(function KvGridTable({
  tableConfig,
  title,
  kind,
  fills,
  info,
  subInfo,
  chartData,
  chart,
  toolbarCustomMethod,
  children,
  ...operations
}: GridProps) {
  const grid = useGrid(tableConfig, operations)
  const { toolBar, isAddRow, isVerticalScroll, notCardView } = grid.options
  const [panels, setPanels] = useState<Panels>({
    isSearchOpen: Boolean(toolBar?.searchToggle),
    isInfoOpen: Boolean(toolBar?.infoToggle && !toolBar.searchToggle),
  })
  const [width, frame] = useWidth()
  const [wasToggled, setToggled] = useState(false)
  const toggle = (panel: keyof Panels) => {
    setPanels({ ...panels, [panel]: !panels[panel] })
    setToggled(true)
  }
  const isNarrow = useNarrow()
  const isCards = isNarrow && !notCardView
  // On a phone the search panel fills the screen, and what it has found would lie beneath it.
  const section = useRef<HTMLElement>(null)
  const showRows = () => {
    if (isNarrow) requestAnimationFrame(() => section.current?.querySelector(`.${styles.rows}`)?.scrollIntoView())
  }
  // Without a button in it the keyboard could not scroll the rows.
  const hasButtons =
    grid.rows.length > 0 && (Boolean(grid.rowClick) || grid.columns.some((column) => column.colField === 'tools'))
  const isShort = !fills && !isAddRow && grid.columns.length <= 3

  return (
    <section
      ref={section}
      className={styles.grid}
      data-short={isShort || undefined}
      data-fills={fills}
      data-grid={tableConfig.tName}
      aria-busy={grid.isLoading}
    >
      <ToolBar
        grid={grid}
        panels={panels}
        toggle={toggle}
        title={title}
        kind={kind}
        toolbarCustomMethod={toolbarCustomMethod}
      />
      {toolBar?.search && panels.isSearchOpen && (
        <SearchPanel grid={grid} takesFocus={wasToggled} searched={showRows} />
      )}
      {info && panels.isInfoOpen && (
        <div id={`tableInfo_${tableConfig.tName}`} className={styles.info}>
          {info}
        </div>
      )}
      {subInfo && toolBar?.subInfo && (
        <div id={`tableSubInfo_${tableConfig.tName}`} className={styles.info}>
          {subInfo}
        </div>
      )}
      {!grid.isTable && chartData && <ChartView data={chartData} rowCount={grid.totalItems} />}
      {!grid.isTable && (grid.isUnasked ? <EmptyText grid={grid} /> : chart)}
      {children && <div className={`${styles.rows} ${styles.own}`}>{children}</div>}
      {grid.isTable && (
        <>
          <div
            ref={frame}
            className={styles.rows}
            data-cards={isCards || undefined}
            data-framed={isAddRow || isVerticalScroll || undefined}
            tabIndex={hasButtons ? undefined : 0}
          >
            {!grid.hasAnswer || !grid.columns.length ? (
              <Placeholder grid={grid} />
            ) : isCards ? (
              <CardView grid={grid} />
            ) : (
              <TableView grid={grid} width={width} />
            )}
          </div>
          {grid.isPaginated && <Pager grid={grid} />}
        </>
      )}
      {isAddRow && !grid.isReadOnly && (
        <div className={styles.add}>
          <Button
            variant="default"
            leftSection={<IconPlus size={18} stroke={1.8} aria-hidden />}
            onClick={() => grid.addRow()}
          >
            {t('Add')}
          </Button>
        </div>
      )}
    </section>
  )
})

/** The grid's state for the life of the component; its screen finds it by the grid's name. */
function useGrid(config: TableConfig, operations: GridOperations): GridState {
  const screen = usePageScreen()
  const [grid] = useState(() => new GridState(config, operations))
  useLayoutEffect(() => {
    Object.assign(grid.operations, operations)
    if (grid.config !== config) grid.configure(config)
  })
  useLayoutEffect(() => screen?.register(config.tName, grid), [screen, config.tName, grid])
  // Rows that the screen hands over later are shown like those at the start.
  useEffect(
    () =>
      reaction(
        () => grid.config.tRows?.slice(),
        (rows) => rows && grid.commitListing(rows),
        { equals: compareShallow },
      ),
    [grid],
  )
  useEffect(() => () => grid.close(), [grid])
  return grid
}
