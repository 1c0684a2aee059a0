import { CloseButton, Combobox, Input, useCombobox } from '@mantine/core'
import { IconChevronDown, IconSearch } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { t } from '../../core/translations.ts'
import { isBlank } from '../../forms/checkText.ts'
import { ChoiceList } from './ChoiceList.tsx'
import type { ChoiceProps } from './choiceProps.ts'
import styles from './KvSelectList.module.css'
import type { SelectOption } from './selectOption.ts'
import { useScreenKeyboard } from './useScreenKeyboard.ts'
import { useTypedChoice } from './useTypedChoice.ts'

/** The box shows the chosen text; what is typed into it searches. */
export const SingleChoice = observer(function SingleChoice({ control, lookup, options, choose }: ChoiceProps) {
  const { value, readOnly, attributes } = control
  const [typed, setTyped] = useState<string>()
  const combobox = useCombobox({
    onDropdownOpen: () => void lookup.list(value),
    onDropdownClose: (source) => {
      // Escape drops the text, and an option was taken already; all that is left is a click elsewhere.
      if (source === 'unknown') takeNamed()
      combobox.resetSelectedOption()
      lookup.stop()
      setTyped(undefined)
    },
  })
  const { dropdownOpened: isOpen, selectActiveOption, selectFirstOption, resetSelectedOption } = combobox
  const keyboard = useScreenKeyboard(isOpen)
  const canClear = options.allowClear !== false && !isBlank(value) && !readOnly

  // The option that Enter takes: the best for a typed text, none for an emptied one, else the chosen one, else the first.
  useEffect(() => {
    if (!isOpen || !lookup.options.length) return
    if (typed) selectFirstOption()
    else if (typed === '') resetSelectedOption()
    else selectActiveOption()
  }, [isOpen, typed, lookup.options, selectActiveOption, selectFirstOption, resetSelectedOption])

  const take = (option: SelectOption, isOvertaken = false) => {
    choose(option.id, option)
    if (!isOvertaken) combobox.closeDropdown('mouse')
  }
  const search = (text: string) => {
    combobox.openDropdown()
    setTyped(text)
    if (text) lookup.search(text)
    else void lookup.list(undefined)
  }
  const { keys, takeNamed } = useTypedChoice({ lookup, combobox, typed, take })
  const finish = () => {
    if (typed === '' && canClear) choose(null)
    combobox.closeDropdown()
  }
  const leave = () => {
    finish()
    attributes.onBlur()
  }

  return (
    <Combobox
      store={combobox}
      position={options.positionTop && keyboard.inputMode === 'search' ? 'top' : 'bottom'}
      readOnly={readOnly}
      onOptionSubmit={(at) => take(lookup.options[Number(at)]!)}
    >
      <Combobox.Target withExpandedAttribute={!readOnly}>
        <Input
          {...attributes}
          {...keyboard}
          withAria={false}
          className={styles.box}
          readOnly={readOnly}
          placeholder={readOnly ? undefined : t(options.placeholder ?? 'Select Data')}
          error={Boolean(control.message)}
          value={typed ?? (isBlank(value) ? '' : (lookup.textOf(value) ?? ''))}
          onChange={(event) => search(event.currentTarget.value)}
          onClick={(event) => {
            if (readOnly || isOpen) return
            combobox.openDropdown()
            event.currentTarget.select()
          }}
          {...keys}
          onKeyDown={({ key }) => key === 'Enter' && combobox.getSelectedOptionIndex() < 0 && finish()}
          onBlur={leave}
          rightSectionPointerEvents="none"
          rightSectionWidth={canClear ? 'calc(var(--kv-control) + 24px)' : 32}
          rightSection={
            !readOnly && (
              <span className={styles.marks}>
                {canClear && (
                  <CloseButton
                    variant="transparent"
                    size="var(--kv-control)"
                    iconSize={14}
                    tabIndex={-1}
                    aria-label={t('Clear')}
                    onMouseDown={(event) => event.preventDefault()}
                    onClick={() => choose(null)}
                  />
                )}
                {isOpen && keyboard.inputMode === 'none' ? (
                  <IconSearch size={16} stroke={1.6} aria-hidden />
                ) : (
                  <IconChevronDown size={16} stroke={1.6} aria-hidden />
                )}
              </span>
            )
          }
        />
      </Combobox.Target>
      <ChoiceList
        lookup={lookup}
        isChosen={(option) => String(option.id) === String(value)}
        canAdd={Boolean(options.modal) && !typed}
      />
    </Combobox>
  )
})
