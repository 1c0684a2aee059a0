import { observer } from 'mobx-react-lite'
import { Suspense, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { t } from '../../core/translations.ts'
import { checkText, isBlank } from '../../forms/checkText.ts'
import { kindOfFormat, readStored, showWallTime } from '../../forms/dateValue.ts'
import type { ColumnDefinition, ControlType } from '../../forms/definitions.ts'
import { alignText, showText } from '../../forms/showText.ts'
import type { Row } from '../../forms/tableConfig.ts'
import { typedText } from '../../forms/typedTexts.ts'
import { controlOf } from '../controls/controlOf.tsx'
import { enterField } from '../enterField.ts'
import styles from './CellControl.module.css'
import type { GridState } from './GridState.ts'

interface Props {
  grid: GridState
  field: ColumnDefinition
  row: Row
  index: number
}

/**
 * A field in a row. Hundreds of controls at once would hold the page up, so a cell only looks like one
 * until it is clicked, touched or takes the focus, and again once the cursor is in another cell.
 */
export const CellControl = observer(function CellControl({ grid, field, row, index }: Props) {
  // "asControl": it showed its control already, and the browser has placed the cursor.
  const [reached, setReached] = useState<'byClick' | 'byFocus' | 'asControl'>()
  const place = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    if (!reached || reached === 'asControl') return
    const element = place.current?.querySelector<HTMLElement>('input, textarea, button')
    enterField(element)
    // Lists and calendars open on a click.
    if (reached === 'byClick') element?.click()
  }, [reached])
  // Not on losing the focus: its calendar or a modal page may have it, and give it back.
  useEffect(() => {
    if (!reached) return
    const follow = ({ target }: FocusEvent) => {
      const cell = (target as Element).closest(`.${styles.face}, .${styles.control}`)
      if (cell && cell !== place.current) setReached(undefined)
    }
    document.addEventListener('focusin', follow)
    return () => document.removeEventListener('focusin', follow)
  }, [reached])
  const name = `${field.id}_${index}`
  const label = t(field.title)
  // `lockedBy` names a switch of the same row that locks this cell.
  const readOnly = Boolean(field.options.readOnly || row[field.options.lockedBy as string])
  const text = reached ? undefined : faces[field.type]?.(row, field)
  if (text !== undefined) {
    return (
      <div
        {...(field.type === 'select' ? { role: 'combobox', 'aria-expanded': false } : { role: 'textbox' })}
        tabIndex={0}
        data-face={field.type}
        data-blank={isBlank(row[field.id]) || undefined}
        aria-readonly={readOnly || undefined}
        aria-label={label}
        className={styles.face}
        data-align={alignText(field.options)}
        // The focus would come before the click, and the control would then miss it.
        onMouseDown={(event) => event.preventDefault()}
        onClick={() => setReached('byClick')}
        onFocus={() => setReached('byFocus')}
      >
        {text}
      </div>
    )
  }
  const Control = controlOf[field.type]
  return (
    <div ref={place} className={styles.control} onFocus={() => setReached(reached ?? 'asControl')}>
      <Suspense>
        <Control
          name={name}
          record={row}
          field={field.id}
          label={label}
          options={field.options}
          readOnly={readOnly}
          changed={(value) =>
            grid.operations.onUpdateColumn?.({ rowIndex: index, rowData: row, elmName: field.id, value })
          }
        />
      </Suspense>
    </div>
  )
})

/** What a field shows without its control; nothing where only the control knows, or has to tell what is wrong. */
const faces: Partial<Record<ControlType, (row: Row, field: ColumnDefinition) => string | undefined>> = {
  text: (row, { id, options }) => (checkText(row[id], options, row) ? undefined : showText(row[id], options)),
  date: showDate,
  time: showDate,
  select: (row, { id, options }) => {
    const value = row[id]
    if (typedText(row, id)) return undefined
    if (isBlank(value)) return t((options.placeholder as string | undefined) ?? 'Select Data')
    const option = (options.data as { id: string | number; text: string }[] | undefined)?.find(
      (one) => `${one.id}` === `${value as string}`,
    )
    return option ? t(option.text) : (row[`_display_${id}`] as string | undefined)
  },
}

function showDate(row: Row, { id, options }: ColumnDefinition): string | undefined {
  const format = options.dfFormat as string
  if (isBlank(row[id])) return ''
  if (options.setMinDate || options.setMaxDate) return undefined
  const wall = readStored(row[id], kindOfFormat(format))
  return wall && showWallTime(wall, format)
}
