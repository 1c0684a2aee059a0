import { observer } from 'mobx-react-lite'
import { type CSSProperties, memo, useEffect, useState } from 'react'
import { flushSync } from 'react-dom'
import { offerTable } from '../../../../components/grid/print.ts'
import { useNarrow } from '../../../../components/grid/useNarrow.ts'
import { Hint } from '../../../../components/Hint.tsx'
import { isTouched } from '../../../../components/isTouched.ts'
import { headOf, leavesOf, type Line, type ReportTable, spare } from '../../../../screens/hranalytics/reportTable.ts'
import { CellView } from './CellView.tsx'
import { drawTable } from './drawTable.ts'
import styles from './ReportTableView.module.css'

interface Props {
  /** Name under which print and spreadsheet find it. */
  id: string
  table: ReportTable
  /** The table for those two, where it has other columns than the page. */
  paper?: () => ReportTable
  /** Nothing has been searched yet. */
  isUnasked?: boolean
  /** Its lines hold pictures. */
  isRoomy?: boolean
  /** Its lines are pressed. */
  isPressed?: boolean
  /** It has few columns, which stay close together. */
  isShort?: boolean
}

/** Lines by which the drawn part moves on, and how many of them are drawn. */
const step = 5
const linesAbove = 15
const drawnLines = 70

/**
 * A report in a frame that scrolls both ways under its head. All lines are equally high, so only those near the view
 * are drawn, however many there are.
 */
export const ReportTableView = observer(function ReportTableView(props: Props) {
  const { id, table, paper, isUnasked, isRoomy, isPressed, isShort } = props
  const isNarrow = useNarrow()
  const { lines, foot } = table
  const headings = isNarrow ? table.headings.filter(({ narrow }) => narrow !== 0) : table.headings
  const lineHeight = isRoomy || (isPressed && isTouched) ? 44 : 28
  const [scrolled, setScrolled] = useState(0)
  useEffect(() => offerTable(id, () => drawTable(paper?.() ?? table)), [id, paper, table])

  const isPrinted = useIsPrinted()
  const first = isPrinted ? 0 : Math.max(0, Math.min(scrolled - linesAbove, lines.length - drawnLines))
  const drawn = isPrinted ? lines : lines.slice(first, first + drawnLines)
  const widths = leavesOf(headings).map(({ width = 60, isPinned, narrow = isPinned ? Math.min(width, 132) : width }) =>
    isNarrow ? narrow : width,
  )
  const head = headOf(headings)
  const space = (count: number) => count > 0 && <tr aria-hidden style={{ height: count * lineHeight }} />
  return (
    <div
      className={styles.frame}
      style={{ '--line-height': `${lineHeight}px` } as CSSProperties}
      data-short={isShort || undefined}
      tabIndex={0}
      onScroll={({ currentTarget }) => setScrolled(Math.floor(currentTarget.scrollTop / lineHeight / step) * step)}
    >
      <table
        id={id}
        className={styles.table}
        style={{ minWidth: widths.reduce((sum, width) => sum + width) }}
        aria-rowcount={head.length + lines.length + (foot ? 1 : 0)}
      >
        <colgroup>
          {widths.map((width, place) => (
            <col key={place} style={{ width }} />
          ))}
        </colgroup>
        <thead>
          {head.map((cells, depth) => (
            <tr key={depth}>
              {cells.map((cell, place) => (
                <CellView key={place} cell={cell} isHead />
              ))}
            </tr>
          ))}
        </thead>
        <tbody>
          {space(first)}
          {drawn.map((line, place) => (
            <LineView
              key={first + place}
              line={line}
              isNarrow={isNarrow}
              columns={widths.length}
              rowIndex={head.length + first + place + 1}
            />
          ))}
          {space(lines.length - first - drawn.length)}
        </tbody>
        {foot && !isUnasked && (
          <tfoot>
            <LineView line={{ cells: () => foot }} isNarrow={isNarrow} columns={widths.length} />
          </tfoot>
        )}
      </table>
      {!lines.length && (
        <div className={styles.empty}>
          {isUnasked ? (
            <Hint text="Choose what to look at and press SEARCH." cause="unasked" />
          ) : (
            <Hint text="Data not found" />
          )}
        </div>
      )}
    </div>
  )
})

/** True while the browser prints the page: paper shows every line. */
function useIsPrinted(): boolean {
  const [isPrinted, setPrinted] = useState(false)
  useEffect(() => {
    const begin = () => flushSync(() => setPrinted(true))
    const end = () => setPrinted(false)
    window.addEventListener('beforeprint', begin)
    window.addEventListener('afterprint', end)
    return () => {
      window.removeEventListener('beforeprint', begin)
      window.removeEventListener('afterprint', end)
    }
  }, [])
  return isPrinted
}

interface LineProps {
  line: Line
  isNarrow: boolean | undefined
  columns: number
  rowIndex?: number
}

const LineView = memo(function LineView({ line, isNarrow, columns, rowIndex }: LineProps) {
  const cells = isNarrow ? spare(line.cells()) : line.cells()
  // A line that opens is pressed anywhere; its button serves the keyboard.
  const open = cells.find(({ isOpen }) => isOpen !== undefined)?.press
  return (
    <tr data-kind={line.kind} aria-rowindex={rowIndex} onClick={open}>
      {cells.map((cell, place) =>
        line.kind === 'band' ? (
          <td key={place} colSpan={columns}>
            <span className={styles.title}>{cell.text}</span>
          </td>
        ) : (
          <CellView key={place} cell={cell} />
        ),
      )}
    </tr>
  )
})
