import { IconCalendar, IconChevronDown } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { Suspense, useLayoutEffect, useRef, useState } from 'react'
import { t } from '../../core/translations.ts'
import { kindOfFormat, readStored, showWallTime } from '../../forms/dateValue.ts'
import type { ColumnDefinition, ControlType } from '../../forms/definitions.ts'
import type { Row } from '../../forms/tableConfig.ts'
import { controlOf } from '../controls/controlOf.tsx'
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
 * until it is clicked, touched or takes the focus.
 */
export const CellControl = observer(function CellControl({ grid, field, row, index }: Props) {
  const [reached, setReached] = useState<'byClick' | 'byFocus'>()
  const place = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const element = reached && place.current?.querySelector<HTMLElement>('input, textarea, button')
    element?.focus()
    // Lists and calendars open on a click.
    if (reached === 'byClick') element?.click()
  }, [reached])
  const name = `${field.id}_${index}`
  const label = t(field.title)
  const text = faces[field.type]?.(row, field)
  if (!reached && text !== undefined) {
    const Icon = field.type === 'select' ? IconChevronDown : field.type === 'date' ? IconCalendar : undefined
    return (
      <div
        {...(field.type === 'select' ? { role: 'combobox', 'aria-expanded': false } : { role: 'textbox' })}
        tabIndex={0}
        data-name={name}
        aria-label={label}
        className={styles.face}
        data-align={field.options.validation_type === 'number' ? 'right' : undefined}
        // The focus would come before the click, and the control would then miss it.
        onMouseDown={(event) => event.preventDefault()}
        onClick={() => setReached('byClick')}
        onFocus={() => setReached('byFocus')}
      >
        {Icon && <Icon size={field.type === 'select' ? 16 : 18} stroke={1.6} aria-hidden />}
        {text}
      </div>
    )
  }
  const Control = controlOf[field.type]
  return (
    <div ref={place}>
      <Suspense>
        <Control
          name={name}
          record={row}
          field={field.id}
          label={label}
          options={field.options}
          readOnly={Boolean(field.options.readOnly)}
          changed={(value) => grid.operations.onUpdateColumn?.({ rowIndex: index, rowData: row, elmName: field.id, value })}
        />
      </Suspense>
    </div>
  )
})

/** What a field that nobody has reached yet shows; nothing where only the control itself knows. */
const faces: Partial<Record<ControlType, (row: Row, field: ColumnDefinition) => string | undefined>> = {
  text: (row, { id }) => `${(row[id] ?? '') as string}`,
  date: showDate,
  time: showDate,
  select: (row, { id, options }) => {
    const value = row[id]
    if (value === null || value === undefined || value === '') return t((options.placeholder as string | undefined) ?? 'Select Data')
    const option = (options.data as { id: string | number; text: string }[] | undefined)?.find((one) => `${one.id}` === `${value as string}`)
    return option ? t(option.text) : (row[`_display_${id}`] as string | undefined)
  },
}

function showDate(row: Row, { id, options }: ColumnDefinition): string {
  const format = options.dfFormat as string
  const wall = readStored(row[id], kindOfFormat(format))
  return wall ? showWallTime(wall, format) : ''
}
