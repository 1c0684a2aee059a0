/*
 * Draws a column of search fields bound to the screen's search values, and a button that submits
 * them. Fields edit the shared record directly, so the search function gets no arguments.
 */
import { Button } from '@mantine/core'
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { KvField } from '../../../../components/controls/KvField.tsx'
import { t } from '../../../../core/translations.ts'
import type { ColumnDefinition } from '../../../../forms/definitions.ts'
import type { Row } from '../../../../forms/tableConfig.ts'
import styles from './parts.module.css'

interface Props {
  /**
   * Without the grant the whole form is inert: it can be neither focused nor submitted.
   */
  screen: { isGranted: boolean; searches: Row }
  fields: readonly ColumnDefinition[]
  search: () => Promise<void>
  /** What stands between the fields and the button. */
  children?: ReactNode
}

/** The choices beside a report, and the button that searches with them. */
export const SearchForm = observer(function SearchForm({ screen, fields, search, children }: Props) {
  return (
    <form
      className={styles.form}
      aria-label={t('Search Options')}
      inert={!screen.isGranted}
      onSubmit={(event) => {
        // Otherwise the browser would submit the form itself and reload the page.
        event.preventDefault()
        // Nothing waits for the promise here, so a failure has to be handled by the function
        // passed in.
        void search()
      }}
    >
      {fields.map((column) => (
        <KvField key={column.id} above column={column} record={screen.searches} />
      ))}
      {children}
      <Button type="submit">{t('SEARCH')}</Button>
    </form>
  )
})
