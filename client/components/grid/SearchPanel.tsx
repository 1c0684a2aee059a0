import { Button } from '@mantine/core'
import { runInAction } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { notyHelper } from '../../core/notices.ts'
import { t } from '../../core/translations.ts'
import type { ColumnDefinition } from '../../forms/definitions.ts'
import type { Row } from '../../forms/tableConfig.ts'
import { followDay } from '../../forms/followDay.ts'
import { leaveDayOut } from '../../forms/leaveDayOut.ts'
import { mark, noRules } from '../../forms/validation.ts'
import { KvField } from '../controls/KvField.tsx'
import fieldStyles from '../controls/KvField.module.css'
import { isTouched } from '../isTouched.ts'
import { usePageScreen } from '../pageScreen.ts'
import type { GridState } from './GridState.ts'
import styles from './SearchPanel.module.css'
import { exportGrid } from './exportGrid.ts'

interface Props {
  grid: GridState
  /**
   * The user has opened it to type: the first field takes the focus, unless that brings up a keyboard on the screen.
   */
  takesFocus: boolean
  /** Runs when the answer to its button is there. */
  searched: () => void
}

/** The search fields of a grid, four to a row, radio buttons beneath in a row of their own. */
export const SearchPanel = observer(function SearchPanel({ grid, takesFocus, searched }: Props) {
  const [isExporting, setIsExporting] = useState(false)
  const screen = usePageScreen()
  const { tSearches, tOptions } = grid.config
  const radios = tSearches.filter((column) => column.type.includes('radio'))
  const others = tSearches.filter((column) => !column.type.includes('radio'))

  /** A half-typed date is marked at its field, and the rows found stay. */
  const areDatesRead = () => {
    const dates = tSearches.filter(({ type }) => type === 'date' || type === 'time').map(({ id }) => ({ name: id }))
    return !mark(grid.searchFields, { ...noRules(), dates })
  }

  const search = async () => {
    if (tOptions.daily) leaveDayOut(screen, grid.searchFields, tOptions.daily)
    const days = tSearches.filter(({ type }) => type === 'date').map(({ id }) => id)
    grid.datedOn = followDay(screen, grid.searchFields, days, grid.datedOn)
    if (areDatesRead() && (await grid.searchByPanel())) searched()
  }

  /** The file holds what the fields say, also when they were not searched by yet. */
  const exportFound = async () => {
    if (!areDatesRead()) return
    setIsExporting(true)
    try {
      if ((await grid.catchUp()) && !grid.hasFailed) await exportGrid(grid)
    } catch (failure) {
      notyHelper.displayError(failure, t)
    } finally {
      setIsExporting(false)
    }
  }

  return (
    <form
      ref={takesFocus && !isTouched ? focusFirst : undefined}
      id={`tableTRSearch_${grid.config.tName}`}
      className={styles.panel}
      aria-label={t('Search Options')}
      onSubmit={(event) => {
        event.preventDefault()
        void search()
      }}
    >
      <div className={`${styles.fields} ${fieldStyles.lines}`}>
        {others.map((column) => (
          <SearchField key={column.id} column={column} values={grid.searchFields} />
        ))}
      </div>
      {radios.length > 0 && (
        <div className={styles.radios}>
          {radios.map((column) => (
            <SearchField key={column.id} column={column} values={grid.searchFields} />
          ))}
        </div>
      )}
      <div className={styles.buttons}>
        <Button type="submit">{t('SEARCH')}</Button>
        {tOptions.export && (
          <Button variant="default" loading={isExporting} onClick={() => void exportFound()}>
            {t('EXPORT')}
          </Button>
        )}
      </div>
    </form>
  )
})

const focusFirst = (form: HTMLFormElement | null) => form?.querySelector('input')?.focus()

function SearchField({ column, values }: { column: ColumnDefinition; values: Row }) {
  if (column.type === 'boolean') return <YesOrNo column={column} values={values} />
  // A long text is searched by one line, which Enter sends.
  const type = column.type === 'textarea' ? 'text' : column.type
  return (
    <KvField above column={{ ...column, type, options: { ...column.options, mayBeEmpty: true } }} record={values} />
  )
}

const choices = [
  { text: 'All', value: undefined },
  { text: 'Yes', value: 1 },
  { text: 'No', value: 0 },
]

/** Searches a flag: both kinds, the set ones or the others. */
const YesOrNo = observer(function YesOrNo({ column, values }: { column: ColumnDefinition; values: Row }) {
  const chosen = values[column.id] ?? undefined
  return (
    <fieldset className={styles.choice}>
      <legend>{t(column.title)}</legend>
      <div>
        {choices.map(({ text, value }) => (
          <label key={text}>
            <input
              type="radio"
              name={`search_${column.id}`}
              checked={chosen === value}
              onChange={() => runInAction(() => (values[column.id] = value))}
            />
            <span>{t(text)}</span>
          </label>
        ))}
      </div>
    </fieldset>
  )
})
