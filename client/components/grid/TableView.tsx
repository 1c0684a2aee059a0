import { IconArrowDown, IconArrowUp } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { useMemo } from 'react'
import { language, t } from '../../core/translations.ts'
import type { GridColumn } from '../../forms/definitions.ts'
import type { Row } from '../../forms/tableConfig.ts'
import { isTouched } from '../isTouched.ts'
import { KvActionButtons } from '../KvActionButtons.tsx'
import { Cell } from './Cell.tsx'
import { Chunks } from './Chunks.tsx'
import { ColumnTip } from './ColumnTip.tsx'
import { fitColumns, measureColumns } from './columnWidths.ts'
import { EmptyText } from './EmptyText.tsx'
import { formatCell, formatFooter } from './formatCell.ts'
import type { GridState } from './GridState.ts'
import { isEditable } from './isEditable.ts'
import { keyOf } from './keyOf.ts'
import { nameRow } from './nameRow.ts'
import { OpenArrow } from './OpenArrow.tsx'
import styles from './TableView.module.css'
import { useRowCursor } from './useRowCursor.ts'

interface Props {
  grid: GridState
  /** Pixels that the table has. */
  width: number
}

/** The rows as a table. */
export const TableView = observer(function TableView({ grid, width }: Props) {
  const { columns, rows, sample, rowButtons } = grid
  const { isAddRow, isAggregate, theme } = grid.options
  const leads = Boolean(grid.rowClick)
  const texts = language.version
  // Footers count as they were with the first rows.
  /* oxlint-disable react/exhaustive-deps */
  const needs = useMemo(
    () => measureColumns(columns, sample, isAggregate ? grid.footers : {}, rowButtons.length * buttonWidth),
    [columns, sample, texts],
  )
  /* oxlint-enable react/exhaustive-deps */
  const widths = fitColumns(columns, needs, width - (leads ? arrowWidth : 0))
  return (
    <table className={styles.table} data-theme={theme}>
      <colgroup>
        {columns.map((column, index) => (
          <col key={column.colField} className={classOf(column)} style={{ width: widths[index] }} />
        ))}
        {leads && <col style={{ width: arrowWidth }} />}
      </colgroup>
      <thead>
        <tr>
          {columns.map((column) => (
            <Head key={column.colField} grid={grid} column={column} />
          ))}
          {leads && <td />}
        </tr>
      </thead>
      <Chunks as="tbody" rows={rows} wanted={grid.wanted}>
        {(row, index) => <TableRow key={keyOf(row)} grid={grid} row={row} index={index} />}
      </Chunks>
      {rows.length === 0 && !isAddRow && (
        <tbody>
          <tr>
            <td className={styles.empty} colSpan={columns.length + Number(leads)}>
              <EmptyText grid={grid} />
            </td>
          </tr>
        </tbody>
      )}
      {isAggregate && rows.length > 0 && <Footer grid={grid} leads={leads} />}
    </table>
  )
})

const arrowWidth = 36

/** Fingers need larger buttons. */
const buttonWidth = isTouched ? 48 : 30

const classOf = ({ colHideDevice }: GridColumn) => (colHideDevice ? styles.wide : undefined)

const alignOf = ({ colAlign }: GridColumn) => colAlign ?? undefined

const Head = observer(function Head({ grid, column }: { grid: GridState; column: GridColumn }) {
  const { colHead, colField, ordering, colToolTipMsg } = column
  const isOrdered = grid.order?.field === colField
  const isAscending = grid.order?.isAscending ?? false
  const Arrow = isAscending ? IconArrowDown : IconArrowUp
  return (
    <th
      scope="col"
      className={classOf(column)}
      data-align={alignOf(column)}
      aria-sort={isOrdered ? (isAscending ? 'ascending' : 'descending') : undefined}
    >
      {ordering ? (
        <button
          type="button"
          className={styles.order}
          data-on={isOrdered || undefined}
          onClick={() => void grid.sortBy(colField, !isAscending)}
        >
          {isOrdered && <Arrow size={14} stroke={1.8} aria-hidden />}
          {t(colHead)}
        </button>
      ) : colField === 'tools' ? (
        <span aria-label={t('Actions')}>{colHead}</span>
      ) : (
        t(colHead)
      )}
      {colToolTipMsg && <ColumnTip text={colToolTipMsg} />}
    </th>
  )
})

const TableRow = observer(function TableRow({ grid, row, index }: { grid: GridState; row: Row; index: number }) {
  const clickRow = grid.rowClick
  const ref = useRowCursor(grid, row)
  return (
    <tr
      ref={ref}
      data-leads={clickRow ? true : undefined}
      data-chosen={grid.chosen === row || undefined}
      onClick={clickRow && (() => grid.clickRow(row, index))}
    >
      {grid.columns.map((column) =>
        column.colField === 'tools' ? (
          <td key="tools" className={styles.tools}>
            <KvActionButtons buttons={grid.rowButtons} row={row} rowIndex={index} about={nameRow(row, grid.columns)} />
          </td>
        ) : (
          <td
            key={column.colField}
            className={classOf(column)}
            data-align={alignOf(column)}
            data-edit={isEditable(column) || undefined}
            title={column.colComponent ? undefined : formatCell(row, column)}
          >
            <Cell grid={grid} column={column} row={row} index={index} />
          </td>
        ),
      )}
      {clickRow && (
        <td className={styles.arrow}>
          <OpenArrow />
        </td>
      )}
    </tr>
  )
})

const Footer = observer(function Footer({ grid, leads }: { grid: GridState; leads: boolean }) {
  return (
    <tfoot>
      <tr>
        {grid.columns.map((column) => (
          <td key={column.colField} className={classOf(column)} data-align={alignOf(column)}>
            {formatFooter(grid.footers[column.colField], column)}
          </td>
        ))}
        {leads && <td />}
      </tr>
    </tfoot>
  )
})
