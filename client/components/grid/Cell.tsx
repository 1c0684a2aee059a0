import { observer } from 'mobx-react-lite'
import { t } from '../../core/translations.ts'
import type { GridColumn } from '../../forms/definitions.ts'
import type { Row } from '../../forms/tableConfig.ts'
import { RouteLink } from '../RouteLink.tsx'
import styles from './Cell.module.css'
import { CellControl } from './CellControl.tsx'
import { formatCell } from './formatCell.ts'
import type { GridState } from './GridState.ts'
import { KvResetPassword } from './KvResetPassword.tsx'
import { KvSendemail } from './KvSendemail.tsx'
import { KvUnlock } from './KvUnlock.tsx'
import { buildRowLink } from './rowLink.ts'

interface Props {
  grid: GridState
  column: GridColumn
  row: Row
  index: number
}

/** What a row shows of a column: a link, a control or a text. */
export const Cell = observer(function Cell({ grid, column, row, index }: Props) {
  const field = grid.cellFields.get(column.colField)
  if (field) {
    const type = field.type as string
    if (type === 'sendemail') return <KvSendemail row={row} tried={() => void grid.reload()} />
    if (type === 'resetpass') return <KvResetPassword row={row} />
    if (type === 'unlock') return <KvUnlock row={row} tried={() => void grid.reload()} />
    if (type === 'boolean' && field.options.disable) return <Switched value={row[field.id]} />
    return <CellControl grid={grid} field={field} row={row} index={index} />
  }
  const plain = formatCell(row, column)
  const tone = column.colTone?.(row) ?? grid.options.rowTone?.(row)
  const text = tone ? (
    <span className={styles.toned} data-tone={tone}>
      {plain}
    </span>
  ) : (
    plain
  )
  const { colHref, colHrefParams = [], colHrefStyle, colMethod } = column
  if (colMethod) {
    return (
      <button type="button" className={styles.link} onClick={() => colMethod(row)}>
        {text}
      </button>
    )
  }
  if (colHref) {
    return (
      <RouteLink
        ref={colHrefStyle ? styleAs(colHrefStyle) : undefined}
        className={styles.link}
        to={buildRowLink(colHref, colHrefParams, row, grid.searchFields, grid.columns)}
      >
        {text}
      </RouteLink>
    )
  }
  return text
})

const styleAs = (text: string) => (link: HTMLElement | null) => {
  if (link) link.style.cssText = text
}

/** A yes or no that can only be read. */
function Switched({ value }: { value: unknown }) {
  const isOn = value === 1 || value === '1' || value === true
  return <span role="img" aria-label={t(isOn ? 'Yes' : 'No')} className={styles.switched} data-on={isOn || undefined} />
}
