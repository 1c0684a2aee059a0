import { Button } from '@mantine/core'
import { observable } from 'mobx'
import { type ReactNode, useRef, useState } from 'react'
import { t } from '../core/translations.ts'
import { today } from '../forms/dates.ts'
import type { ColumnDefinition } from '../forms/definitions.ts'
import { followDay } from '../forms/followDay.ts'
import { mark, noRules } from '../forms/validation.ts'
import { KvField } from './controls/KvField.tsx'
import fieldStyles from './controls/KvField.module.css'
import styles from './KvSearchBox.module.css'
import { usePageScreen } from './pageScreen.ts'

interface Props {
  columns: readonly ColumnDefinition[]
  /** Gets the values entered, field to value. */
  search: (values: Record<string, unknown>) => void
  /** Translation key of the button; "SEARCH" when absent. */
  title?: string
  /** Observable values that the fields write into; the box keeps its own when absent. */
  values?: Record<string, unknown>
  /** Takes no input, e.g. until the screen's right is known. */
  inert?: boolean
  /** The user may not start what the button does. */
  readOnly?: boolean
  /** What stands between the fields and the button. */
  children?: ReactNode
}

/** A few fields and the button that searches, or starts, with them. */
export function KvSearchBox({ columns, search, title = 'SEARCH', values: given, inert, readOnly, children }: Props) {
  const [own] = useState(() => observable<Record<string, unknown>>({}))
  const values = given ?? own
  const screen = usePageScreen()
  const datedOn = useRef(today())
  const submit = () => {
    const days = columns.filter(({ type }) => type === 'date').map(({ id }) => id)
    if (title === 'SEARCH') datedOn.current = followDay(screen, values, days, datedOn.current)
    if (!mark(values, noRules())) search({ ...values })
  }
  return (
    <form
      className={`${styles.box} ${fieldStyles.lines}`}
      inert={inert}
      onSubmit={(event) => {
        event.preventDefault()
        submit()
      }}
    >
      {columns.map((column) => (
        <KvField key={column.id} column={column} record={values} readOnly={readOnly} above />
      ))}
      {children}
      {!readOnly && (
        <Button type="submit" fullWidth>
          {t(title)}
        </Button>
      )}
    </form>
  )
}
