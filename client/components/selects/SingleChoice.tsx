/*
 * Shows the text of one chosen record in an input, where typing searches for another. A typed text
 * covers the chosen one until it is taken or dropped: undefined means that nothing was typed, an
 * empty string that the user emptied the box. An option that is clicked or entered goes to
 * `choose` and then through `taken`, which drops the text and closes the list. Leaving the box, or
 * Enter with no option marked, goes through `finish`, which decides between looking up, clearing
 * and going back to the chosen text.
 */
import { CloseButton, Combobox, Input } from '@mantine/core'
import { IconChevronDown, IconSearch } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { t } from '../../core/translations.ts'
import { isBlank } from '../../forms/checkText.ts'
import { isTouched } from '../isTouched.ts'
import { selectClicked } from '../selectClicked.ts'
import { useKeptSelection } from '../useKeptSelection.ts'
import { useScreenKeyboard } from '../useScreenKeyboard.ts'
import { ChoiceBox } from './ChoiceBox.tsx'
import { ChoiceList } from './ChoiceList.tsx'
import type { ChoiceProps } from './choiceProps.ts'
import styles from './KvSelectList.module.css'
import { useTypedChoice } from './useTypedChoice.ts'

/** The box shows the chosen text; what is typed into it searches. */
export const SingleChoice = observer(function SingleChoice(props: ChoiceProps) {
  const { record, field, control, lookup, options, choose } = props
  const { value, readOnly, attributes } = control
  // `taken` is wrapped in a function because it is declared only below: handing it over directly
  // would throw while the box is drawn.
  const { combobox, choice, keepPointed, keys, ...kept } = useTypedChoice(
    { record, field, take: (option) => choose(option.id, option), taken: () => taken() },
    lookup,
  )
  const taken = () => {
    // A box that is emptied for the next record still gets those that are looked up.
    if (!isBlank(record[field])) choice.giveUpAll()
    // Ends the wait for the current text only. Those for earlier texts end with `giveUpAll` above,
    // which is left out while the record's field is blank.
    choice.drop()
    combobox.closeDropdown('mouse')
  }
  const typed = kept.typed?.text
  const { dropdownOpened: isOpen, selectActiveOption, selectFirstOption, resetSelectedOption } = combobox
  const keyboard = useScreenKeyboard(isOpen)
  // A finger that has picked an option types nothing next, and its text would stay marked.
  useKeptSelection(control.handle, !isTouched)
  // A box without a value can be cleared too when its text is marked with a fault; else the user
  // would have to delete that text by hand.
  const canClear = options.allowClear !== false && !readOnly && (!isBlank(value) || Boolean(kept.typed?.fault))

  // The option that Enter takes: what the user has pointed at, else the best for a typed text, none for an emptied one,
  // else the chosen one, else the first.
  useEffect(() => {
    if (!isOpen || !lookup.options.length || keepPointed()) return
    // For '' no option stays marked, so Enter finds an index below 0 and runs `finish`, which
    // clears the box. For undefined the chosen option is marked, and Enter takes that one again.
    if (typed) selectFirstOption()
    else if (typed === '') resetSelectedOption()
    else selectActiveOption()
  }, [isOpen, typed, lookup.options, keepPointed, selectActiveOption, selectFirstOption, resetSelectedOption])

  // A value whose text the lookup does not know shows as empty, though it is still set.
  const shown = isBlank(value) ? '' : (lookup.textOf(value) ?? '')
  const search = (text: string) => {
    control.touch()
    combobox.openDropdown()
    // The chosen text typed again is no other one.
    if (text && text === shown) choice.drop()
    else choice.keep(text)
    // The chosen text typed again still searches, even if it isn't kept. An emptied box lists
    // without a chosen value.
    if (text) lookup.search(text)
    else void lookup.list(undefined)
  }
  const clear = () => {
    choice.drop()
    // Where only a typed text stood in the box, the value has not changed, and `choose` is not
    // called.
    if (!isBlank(value)) choose(null)
  }
  // With 'Maju' typed, the option that is meant is looked up. With '' or spaces the value is
  // cleared, if `allowClear` permits. If it doesn't, or if nothing was typed, the text is dropped
  // and the chosen one shows again.
  const finish = () => {
    if (typed?.trim()) choice.settle()
    else if (typed !== undefined && options.allowClear !== false) clear()
    else choice.drop()
    combobox.closeDropdown()
  }
  const leave = () => {
    finish()
    attributes.onBlur()
  }

  return (
    <ChoiceBox
      combobox={combobox}
      lookup={lookup}
      readOnly={readOnly}
      isAbove={Boolean(options.positionTop) && keyboard.inputMode === 'search'}
      pick={(option) => {
        // Must come before `taken`, which reads the record to tell a box that holds the choice
        // from one that was emptied for the next record.
        choose(option.id, option)
        taken()
      }}
    >
      <Combobox.EventsTarget
        withExpandedAttribute={!readOnly}
        aria-activedescendant={lookup.options.length ? combobox.marked : undefined}
      >
        <Input
          {...attributes}
          {...keyboard}
          withAria={false}
          className={styles.box}
          readOnly={readOnly}
          placeholder={readOnly ? undefined : t(options.placeholder ?? 'Select Data')}
          error={Boolean(control.message)}
          value={typed ?? shown}
          onChange={(event) => search(event.currentTarget.value)}
          onClick={(event) => {
            // Only the click that opens the list goes on to `selectClicked`; a further click into
            // the open box is left to the input, so the cursor can be placed in the text.
            if (readOnly || isOpen) return
            combobox.openDropdown()
            selectClicked(event.currentTarget)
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
                    onClick={clear}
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
      </Combobox.EventsTarget>
      <ChoiceList
        lookup={lookup}
        isChosen={(option) => String(option.id) === String(value)}
        canAdd={Boolean(options.modal) && !typed}
      />
    </ChoiceBox>
  )
})
