import { Combobox, Pill, PillsInput, useCombobox } from '@mantine/core'
import { IconChevronDown } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { type KeyboardEvent, useEffect, useState } from 'react'
import { t } from '../../core/translations.ts'
import { ChoiceList } from './ChoiceList.tsx'
import styles from './KvSelectList.module.css'
import type { SelectOption } from './selectOption.ts'
import type { ChoiceProps } from './choiceProps.ts'
import { toList } from './toList.ts'
import { useScreenKeyboard } from './useScreenKeyboard.ts'
import { useTypedChoice } from './useTypedChoice.ts'

/** The chosen options stand in the box one beside the other; the list stays open while more are chosen. */
export const MultipleChoice = observer(function MultipleChoice({ control, lookup, options, choose }: ChoiceProps) {
  const { value, readOnly, element } = control
  const [typed, setTyped] = useState('')
  const chosen = toList(value)
  const isFull = options.limit !== undefined && options.limit >= 1 && chosen.length >= options.limit
  const combobox = useCombobox({
    onDropdownOpen: () => void lookup.list(value),
    onDropdownClose: () => {
      combobox.resetSelectedOption()
      lookup.stop()
      setTyped('')
    },
  })
  const { dropdownOpened: isOpen, selectFirstOption } = combobox
  const keyboard = useScreenKeyboard(isOpen)
  useEffect(() => {
    if (isOpen && typed && lookup.options.length) selectFirstOption()
  }, [isOpen, typed, lookup.options, selectFirstOption])

  const isChosen = (option: SelectOption) => chosen.some((one) => String(one) === String(option.id))
  const remove = (gone: unknown) => choose(chosen.filter((one) => String(one) !== String(gone)))
  const toggle = (option: SelectOption) => {
    if (isChosen(option)) remove(option.id)
    else if (!isFull) choose([...chosen, option.id], option)
    if (typed) void lookup.list(value)
    setTyped('')
  }
  const search = (text: string) => {
    combobox.openDropdown()
    setTyped(text)
    if (text) lookup.search(text)
    else void lookup.list(value)
  }
  const press = (event: KeyboardEvent) => {
    if (event.key === 'Backspace' && !typed && chosen.length) remove(chosen.at(-1))
  }
  const take = (option: SelectOption, isOvertaken = false) => {
    if (!isChosen(option) && !isFull) choose([...chosen, option.id], option)
    if (isOvertaken) return
    void lookup.list(value)
    setTyped('')
  }
  const { keys } = useTypedChoice({ lookup, combobox, typed, take })

  return (
    <Combobox
      store={combobox}
      position={options.positionTop && keyboard.inputMode === 'search' ? 'top' : 'bottom'}
      readOnly={readOnly}
      onOptionSubmit={(at) => toggle(lookup.options[Number(at)]!)}
    >
      <Combobox.DropdownTarget>
        <PillsInput
          id={element.id}
          className={styles.box}
          error={Boolean(control.message)}
          rightSectionPointerEvents="none"
          rightSectionWidth={32}
          rightSection={!readOnly && <IconChevronDown size={16} stroke={1.6} color="var(--kv-ink2)" aria-hidden />}
          onClick={() => {
            if (!readOnly) combobox.openDropdown()
          }}
        >
          <Pill.Group>
            {chosen.map((one) => {
              const text = lookup.textOf(one) ?? ''
              return (
                <Pill
                  key={String(one)}
                  withRemoveButton={!readOnly}
                  removeButtonProps={{ 'aria-label': `${t('Remove choice')}: ${text}` }}
                  onRemove={() => remove(one)}
                >
                  {text}
                </Pill>
              )
            })}
            <Combobox.EventsTarget withExpandedAttribute={!readOnly}>
              <PillsInput.Field
                {...element}
                {...keyboard}
                type={isFull ? 'hidden' : 'visible'}
                readOnly={readOnly}
                placeholder={readOnly || chosen.length ? undefined : t(options.placeholder ?? 'Select Data')}
                value={typed}
                onChange={(event) => search(event.currentTarget.value)}
                {...keys}
                onKeyDown={press}
                onBlur={() => {
                  combobox.closeDropdown()
                  element.onBlur()
                }}
              />
            </Combobox.EventsTarget>
          </Pill.Group>
        </PillsInput>
      </Combobox.DropdownTarget>
      <ChoiceList lookup={lookup} isChosen={isChosen} isFull={isFull} canAdd={Boolean(options.modal) && !typed} />
    </Combobox>
  )
})
