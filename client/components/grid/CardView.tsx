import { observer } from 'mobx-react-lite'
import { useMemo } from 'react'
import { t } from '../../core/translations.ts'
import type { GridColumn } from '../../forms/definitions.ts'
import type { Row } from '../../forms/tableConfig.ts'
import { KvActionButtons } from '../KvActionButtons.tsx'
import styles from './CardView.module.css'
import { Cell } from './Cell.tsx'
import { Chunk, chunkSize, toChunks } from './Chunk.tsx'
import { EmptyText } from './EmptyText.tsx'
import { formatCell } from './formatCell.ts'
import type { GridState } from './GridState.ts'

/** The rows as cards, for narrow screens. */
export const CardView = observer(function CardView({ grid }: { grid: GridState }) {
  const { columns, rows, sample } = grid
  const lines = useMemo(() => layOut(columns, sample), [columns, sample])
  if (!rows.length && !grid.options.isAddRow) return <EmptyText grid={grid} />
  return (
    <div role="list">
      {toChunks(rows).map((chunk, part) => (
        <Chunk key={part} as="div" isFirst={part === 0} height={chunk.length * 120}>
          {() => chunk.map((row, index) => <Card key={part * chunkSize + index} grid={grid} row={row} index={part * chunkSize + index} lines={lines} />)}
        </Chunk>
      ))}
    </div>
  )
})

interface Line {
  column: GridColumn
  /** Short enough to share its line with another. */
  isHalf: boolean
  /** Names the record. */
  isName: boolean
}

function layOut(columns: readonly GridColumn[], sample: readonly Row[]): Line[] {
  const shown = columns.filter((column) => column.colField !== 'tools')
  const name = shown.find((column) => /name/i.test(column.colField))
  return shown.map((column, index) => {
    const longest = Math.max(...sample.map((row) => formatCell(row, column).length), 0)
    return { column, isName: column === name, isHalf: index > 0 && column !== name && !isEditable(column) && t(column.colHead).length + longest < 21 }
  })
}

const isEditable = ({ colComponent }: GridColumn) => Boolean(colComponent && !colComponent.cp_options?.disable)

const Card = observer(function Card({ grid, row, index, lines }: { grid: GridState; row: Row; index: number; lines: readonly Line[] }) {
  const { clickRow } = grid.operations
  const hasTools = grid.columns.some((column) => column.colField === 'tools')
  return (
    <div role="listitem" className={styles.card} data-leads={clickRow ? true : undefined} onClick={clickRow && (() => grid.clickRow(row, index))}>
      {hasTools && (
        <div className={styles.tools}>
          <KvActionButtons buttons={grid.rowButtons} row={row} rowIndex={index} />
        </div>
      )}
      {lines.map(({ column, isHalf, isName }) =>
        column.colComponent || formatCell(row, column) ? (
          <div
            key={column.colField}
            className={styles.line}
            data-half={isHalf || undefined}
            data-align={column.colAlign}
            data-edit={isEditable(column) || undefined}
          >
            <span className={styles.label}>{t(column.colHead)}:</span>
            <span className={isName ? styles.name : styles.value}>
              <Cell grid={grid} column={column} row={row} index={index} />
            </span>
          </div>
        ) : null,
      )}
    </div>
  )
})
