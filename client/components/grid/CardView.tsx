import { observer } from 'mobx-react-lite'
import { type CSSProperties, useMemo } from 'react'
import { t } from '../../core/translations.ts'
import type { GridColumn } from '../../forms/definitions.ts'
import type { Row } from '../../forms/tableConfig.ts'
import { KvActionButtons } from '../KvActionButtons.tsx'
import styles from './CardView.module.css'
import { Cell } from './Cell.tsx'
import { Chunks } from './Chunks.tsx'
import { ColumnTip } from './ColumnTip.tsx'
import { EmptyText } from './EmptyText.tsx'
import { formatCell, formatFooter } from './formatCell.ts'
import type { GridState } from './GridState.ts'
import { isEditable } from './isEditable.ts'
import { keyOf } from './keyOf.ts'
import { nameRow } from './nameRow.ts'
import { OpenArrow } from './OpenArrow.tsx'
import { useRowCursor } from './useRowCursor.ts'

/** The rows as cards, for narrow screens. */
export const CardView = observer(function CardView({ grid }: { grid: GridState }) {
  const { columns, rows, sample } = grid
  // A field stands in the same place on every card, also where it is empty; one that no card fills is left out.
  const filled = columns
    .filter((column) => column.colComponent || rows.some((row) => formatCell(row, column)))
    .map(({ colField }) => colField)
    .join()
  const lines = useMemo(() => {
    const shown = columns.filter(({ colField }) => filled.split(',').includes(colField))
    return layOut(shown, sample)
  }, [columns, sample, filled])
  if (!rows.length && !grid.options.isAddRow) return <EmptyText grid={grid} />
  return (
    <>
      <div role="list">
        <Chunks as="div" rows={rows} wanted={grid.wanted}>
          {(row, index) => <Card key={keyOf(row)} grid={grid} row={row} index={index} lines={lines} />}
        </Chunks>
      </div>
      {grid.options.isAggregate && !grid.options.isAddRow && <Sums grid={grid} />}
    </>
  )
})

/** What a table has in its footer. */
const Sums = observer(function Sums({ grid }: { grid: GridState }) {
  const summed = grid.columns.filter((column) => column.colAggregate)
  if (!summed.length) return null
  return (
    <dl className={styles.sums}>
      {summed.map((column) => (
        <div key={column.colField}>
          <dt className={styles.label}>{t(column.colHead)}:</dt>
          <dd>{formatFooter(grid.footers[column.colField], column)}</dd>
        </div>
      ))}
    </dl>
  )
})

interface Line {
  column: GridColumn
  /** Names the record. */
  isName: boolean
  /** Shares its line with a neighbour. */
  isHalf: boolean
}

/** Short texts stand in pairs, and so do amounts, so that these end on two common edges. */
function layOut(columns: readonly GridColumn[], sample: readonly Row[]): Line[] {
  const shown = columns.filter((column) => column.colField !== 'tools' && !isCall(column))
  const name = shown.find((column) => /name/i.test(column.colField))
  const isShort = (column: GridColumn) =>
    column !== name &&
    !isEditable(column) &&
    t(column.colHead).length + Math.max(...sample.map((row) => formatCell(row, column).length), 0) < 21
  const lines: Line[] = []
  // The first line belongs to the buttons too.
  for (const [index, column] of shown.entries()) {
    const before = lines.at(-1)
    const isPair =
      index > 1 &&
      !before!.isHalf &&
      isShort(column) &&
      isShort(before!.column) &&
      before!.column.colAlign === column.colAlign
    if (isPair) before!.isHalf = true
    lines.push({ column, isName: column === name, isHalf: isPair })
  }
  return lines
}

/** A button that asks the service to do something for the record. */
const isCall = ({ colComponent }: GridColumn) =>
  ['sendemail', 'resetpass', 'unlock'].includes(colComponent?.cp_type ?? '')

const Card = observer(function Card({
  grid,
  row,
  index,
  lines,
}: {
  grid: GridState
  row: Row
  index: number
  lines: readonly Line[]
}) {
  const clickRow = grid.rowClick
  const hasTools = grid.columns.some((column) => column.colField === 'tools')
  const calls = grid.columns.filter(isCall)
  const buttons = calls.length + (hasTools ? grid.rowButtons.length : 0) + Number(Boolean(clickRow))
  const ref = useRowCursor(grid, row)
  return (
    <div
      ref={ref}
      role="listitem"
      className={styles.card}
      style={{ '--buttons': buttons } as CSSProperties}
      data-leads={clickRow ? true : undefined}
      onClick={clickRow && (() => grid.clickRow(row, index))}
    >
      {buttons > 0 && (
        <div className={styles.tools}>
          {calls.map((column) => (
            <Cell key={column.colField} grid={grid} column={column} row={row} index={index} />
          ))}
          {hasTools && (
            <KvActionButtons buttons={grid.rowButtons} row={row} rowIndex={index} about={nameRow(row, grid.columns)} />
          )}
          {clickRow && <OpenArrow />}
        </div>
      )}
      {lines.map(({ column, isHalf, isName }) => (
        <div
          key={column.colField}
          className={styles.line}
          data-half={isHalf || undefined}
          data-align={column.colAlign}
          data-edit={isEditable(column) || undefined}
          data-whole={Boolean(column.colFormat || column.colFormatDate) || undefined}
        >
          <span className={styles.label}>
            {t(column.colHead)}:{column.colToolTipMsg && <ColumnTip text={column.colToolTipMsg} />}
          </span>
          <span className={isName ? styles.name : styles.value}>
            <Cell grid={grid} column={column} row={row} index={index} />
          </span>
        </div>
      ))}
    </div>
  )
})
