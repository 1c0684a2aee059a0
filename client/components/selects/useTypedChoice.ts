import { useCallbackRef } from '@mantine/hooks'
import { type FormEvent, type KeyboardEvent, useRef, useState } from 'react'
import { typedText } from '../../forms/typedTexts.ts'
import { tabFrom } from '../enterField.ts'
import { typesText } from '../typesText.ts'
import { useLayer } from '../useLayer.ts'
import { holdPresses } from './holdPresses.ts'
import type { Lookup } from './Lookup.ts'
import { type Box, TypedChoice } from './TypedChoice.ts'
import { useMarkedCombobox } from './useMarkedCombobox.ts'

/** The list of a select box and what is typed to search it. The `keys` go on the input. */
export function useTypedChoice(box: Box, lookup: Lookup) {
  const drawn = useCallbackRef(() => box)
  const [choice] = useState(() => new TypedChoice(drawn, lookup, holdPresses))
  const typed = typedText(box.record, box.field)
  /** Options that `combobox` counts by. */
  const listed = useRef(lookup.options)

  const combobox = useMarkedCombobox({
    // A text that was left in the box is sought anew.
    onDropdownOpen: () => void (typed?.text.trim() ? lookup.seek(typed.text) : lookup.list(box.record[box.field])),
    onDropdownClose: (source) => {
      // Escape drops the text, and an option was taken already; all that is left is a click elsewhere.
      if (source === 'unknown') choice.settle()
      else choice.drop()
      combobox.resetSelectedOption()
      lookup.stop()
    },
  })
  useLayer(combobox.dropdownOpened && (() => combobox.closeDropdown()))

  const findPointed = () => (choice.isPointed ? listed.current[combobox.getSelectedOptionIndex()] : undefined)

  /** Follows a new list: what an arrow key has marked stays marked. False when nothing was, or it has gone. */
  const keepPointed = useCallbackRef(() => {
    const pointed = findPointed()
    listed.current = lookup.options
    const at = lookup.options.findIndex(({ id }) => id === pointed?.id)
    if (at >= 0) combobox.selectOption(at)
    return at >= 0
  })

  const onInput = ({ currentTarget: input }: FormEvent<HTMLInputElement>) => choice.change(input.value)

  const onKeyDownCapture = (event: KeyboardEvent<HTMLInputElement>) => {
    const { key, shiftKey, currentTarget: input } = event
    if ((key === 'ArrowDown' || key === 'ArrowUp') && lookup.options.length) choice.point()
    if (!typed?.text.trim()) return
    const isTab = key === 'Tab'
    if (choice.isAwaited) keyOn(event)
    // Whoever has seen the mark may leave by Tab.
    else if (key === 'Enter' || (isTab && !typed.fault)) {
      const goOn = isTab ? () => tabFrom(input, shiftKey) : undefined
      if (!choice.enter(typed.text, input, findPointed(), goOn) || !isTab) holdBack(event)
    }
  }

  /** A key that comes while the options are awaited. */
  const keyOn = (event: KeyboardEvent) => {
    const { key } = event
    const { goOn } = choice
    if (!goOn) {
      // It leads to the next field by itself, unless the list takes it.
      if (key === 'Enter' || key === 'Tab') combobox.resetSelectedOption()
    } else if (key === 'Enter') holdBack(event)
    // The field that has the focus now gets the key.
    else if (key === 'Tab' || typesText(event)) goOn()
  }
  return {
    combobox,
    choice,
    typed,
    keepPointed,
    keys: { onKeyDownCapture, onInput, onPointerDownCapture: () => choice.stay() },
  }
}

const holdBack = (event: KeyboardEvent) => {
  event.preventDefault()
  event.stopPropagation()
}
