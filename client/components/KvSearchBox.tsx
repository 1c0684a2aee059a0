import { Button } from '@mantine/core'
import { observable } from 'mobx'
import { useState } from 'react'
import { t } from '../core/translations.ts'
import type { ColumnDefinition } from '../forms/definitions.ts'
import { KvField } from './controls/KvField.tsx'
import styles from './KvSearchBox.module.css'

interface Props {
  columns: readonly ColumnDefinition[]
  /** Gets the values entered, field to value. */
  search: (values: Record<string, unknown>) => void
  /** Translation key of the button; "SEARCH" when absent. */
  title?: string
  /** Observable values that the fields write into; the box keeps its own when absent. */
  values?: Record<string, unknown>
}

/** A few fields and the button that searches, or starts, with them. */
export function KvSearchBox({ columns, search, title = 'SEARCH', values: given }: Props) {
  const [own] = useState(() => observable<Record<string, unknown>>({}))
  const values = given ?? own
  return (
    <form
      className={styles.box}
      onSubmit={(event) => {
        event.preventDefault()
        search({ ...values })
      }}
    >
      {columns.map((column) => (
        <KvField key={column.id} column={column} record={values} above />
      ))}
      <Button type="submit" fullWidth>
        {t(title)}
      </Button>
    </form>
  )
}
