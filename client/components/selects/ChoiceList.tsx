import { Combobox, Loader, useComboboxContext } from '@mantine/core'
import { IconCheck } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { say } from '../../core/spoken.ts'
import { t } from '../../core/translations.ts'
import styles from './KvSelectList.module.css'
import type { Lookup } from './Lookup.ts'
import type { SelectOption } from './selectOption.ts'

interface Props {
  lookup: Lookup
  isChosen: (option: SelectOption) => boolean
  /** No more options can be chosen. */
  isFull?: boolean
  /** Nothing was typed, and what is missing can be added beside the list. */
  canAdd?: boolean
}

/** The list that drops from a select: options by their position, or a line that tells why there are none. */
export const ChoiceList = observer(function ChoiceList({ lookup, isChosen, isFull, canAdd }: Props) {
  const { options, isBusy, note } = lookup
  const empty = t(note || (canAdd ? 'Nothing to choose yet. Press + to add the first.' : 'Data not found'))
  return (
    <Combobox.Dropdown className={styles.dropdown}>
      <Told text={isBusy ? '' : options.length ? t('Options: {{count}}', { count: options.length }) : empty} />
      <Combobox.Options mah={264} className={styles.list}>
        {options.map((option, at) => {
          const isActive = isChosen(option)
          return (
            <Combobox.Option
              key={String(option.id)}
              value={String(at)}
              active={isActive}
              aria-selected={isActive}
              disabled={isFull && !isActive}
              className={styles.option}
            >
              {isActive && <IconCheck size={16} stroke={1.8} aria-hidden />}
              {option.text}
            </Combobox.Option>
          )
        })}
      </Combobox.Options>
      {!options.length && !isBusy && <Combobox.Empty className={styles.note}>{empty}</Combobox.Empty>}
      {lookup.hasMore && !isBusy && <div className={styles.note}>{t('Type to find more')}</div>}
      {isBusy && (
        <div className={styles.note}>
          <Loader size={16} />
        </div>
      )}
    </Combobox.Dropdown>
  )
})

/** Whoever hears the page is told what an open list holds. */
function Told({ text }: { text: string }) {
  const isOpen = useComboboxContext().store.dropdownOpened
  useEffect(() => (isOpen && text ? say(text) : undefined), [isOpen, text])
  return null
}
