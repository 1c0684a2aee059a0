/*
 * Draws a select box for a value that is a list of ids: each chosen id stands as a pill, and
 * behind the pills comes the input that searches. What is typed goes through `search` to the
 * lookup. A click on an option comes back through `toggle`, Enter and Tab through `add`; what they
 * change reaches `choose` as the whole new list, not as the difference. The typed text is kept
 * apart from the value until `list` drops it and asks for the options again.
 */
import { Combobox, Pill, PillsInput } from '@mantine/core'
import { IconChevronDown } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { type KeyboardEvent, useEffect, useState } from 'react'
import { t } from '../../core/translations.ts'
import { afterPress } from '../controls/afterPress.ts'
import { useScreenKeyboard } from '../useScreenKeyboard.ts'
import { ChoiceBox } from './ChoiceBox.tsx'
import { ChoiceList } from './ChoiceList.tsx'
import styles from './KvSelectList.module.css'
import type { SelectOption } from './selectOption.ts'
import type { ChoiceProps } from './choiceProps.ts'
import { toList } from './toList.ts'
import { useTypedChoice } from './useTypedChoice.ts'

/** The chosen options stand in the box one beside the other; the list stays open while more are chosen. */
export const MultipleChoice = observer(function MultipleChoice(props: ChoiceProps) {
  const { record, field, control, lookup, options, choose } = props
  const { value, readOnly, element } = control
  const chosen = toList(value)
  // A limit that is absent or below 1 is no limit. With a limit of 3, two chosen leave room, while
  // three or more count as full.
  const isFullWith = (count: number) => options.limit !== undefined && options.limit >= 1 && count >= options.limit
  const isFull = isFullWith(chosen.length)
  // Serves as `taken` too: once Enter has taken an option, the text goes and the list stays open
  // for the next one. It names `choice` ahead of its declaration, so it must not be called before
  // the hook below has returned.
  const list = () => {
    choice.drop()
    void lookup.list(value)
  }
  /** Others may have been chosen or removed while the option was looked up. */
  const add = (option: SelectOption) => {
    // Reads the record instead of `chosen`, which is as old as the last drawing. With a limit of
    // 2, `chosen` [4] and a record that holds [4, 7] by now, neither 7 nor 9 is added.
    const now = toList(record[field])
    if (!holds(now, option) && !isFullWith(now.length)) choose([...now, option.id], option)
  }
  const { combobox, choice, keepPointed, keys, ...kept } = useTypedChoice(
    { record, field, take: add, taken: list },
    lookup,
  )
  const typed = kept.typed?.text ?? ''
  const { dropdownOpened: isOpen, selectFirstOption } = combobox
  const keyboard = useScreenKeyboard(isOpen)
  // In use the box may have a line more: were it gone too soon, the button that is being pressed would move away.
  const [isInUse, setInUse] = useState(false)
  useEffect(() => {
    // Only a typed text gets its first option marked, and an option that was pointed at keeps its
    // mark when further options come.
    if (isOpen && lookup.options.length && !keepPointed() && typed) selectFirstOption()
  }, [isOpen, typed, lookup.options, keepPointed, selectFirstOption])

  // Compares as text, so the id 5 also removes a stored '5', and every duplicate of it.
  const remove = (gone: unknown) => choose(chosen.filter((one) => String(one) !== String(gone)))
  const toggle = (option: SelectOption) => {
    if (holds(chosen, option)) remove(option.id)
    else add(option)
    // The text has done its work even if a full box took nothing. Without a text the options are
    // not asked for again, so they keep their places for the next click.
    if (typed) list()
  }
  const search = (text: string) => {
    control.touch()
    combobox.openDropdown()
    // An emptied input gets the plain list; an empty text is neither kept nor searched for.
    if (!text) return list()
    choice.keep(text)
    lookup.search(text)
  }
  const press = (event: KeyboardEvent) => {
    // While there is text, Backspace only edits it. In an empty input it takes away the last pill:
    // [3, 8] becomes [3].
    if (event.key === 'Backspace' && !typed && chosen.length) remove(chosen.at(-1))
  }

  return (
    <ChoiceBox
      combobox={combobox}
      lookup={lookup}
      readOnly={readOnly}
      isAbove={Boolean(options.positionTop) && keyboard.inputMode === 'search'}
      pick={toggle}
    >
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
          <Combobox.EventsTarget
            withExpandedAttribute={!readOnly}
            aria-activedescendant={lookup.options.length ? combobox.marked : undefined}
          >
            <PillsInput.Field
              spellCheck={false}
              autoCorrect="off"
              {...element}
              {...keyboard}
              type={isFull ? 'hidden' : 'visible'}
              readOnly={readOnly}
              placeholder={readOnly || chosen.length ? undefined : t(options.placeholder ?? 'Select Data')}
              value={typed}
              onChange={(event) => search(event.currentTarget.value)}
              {...keys}
              onKeyDown={press}
              data-in-use={isInUse || undefined}
              onFocus={() => setInUse(true)}
              onBlur={({ currentTarget: input }) => {
                // The focus is looked at when the callback runs, not at the blur. The input is
                // taken out of the event beforehand, because React clears `currentTarget` once the
                // handler is done.
                afterPress(() => setInUse(document.activeElement === input))
                // A text waits for its option or is marked; mere spaces are dropped.
                if (typed.trim()) choice.settle()
                else choice.drop()
                combobox.closeDropdown()
                element.onBlur()
              }}
            />
          </Combobox.EventsTarget>
        </Pill.Group>
      </PillsInput>
      <ChoiceList
        lookup={lookup}
        isChosen={(option) => holds(chosen, option)}
        isFull={isFull}
        canAdd={Boolean(options.modal) && !typed}
      />
    </ChoiceBox>
  )
})

/**
 * Ids may come as numbers or as strings, so 7 and '7' count as the same choice.
 */
const holds = (values: readonly unknown[], { id }: SelectOption) => values.some((one) => String(one) === String(id))
