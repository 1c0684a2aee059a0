import type { ComboboxStore } from '@mantine/core'
import { useCallbackRef } from '@mantine/hooks'
import { type KeyboardEvent, useRef } from 'react'
import { notyHelper } from '../../core/notices.ts'
import { t } from '../../core/translations.ts'
import { keepTyped, typedText } from '../../forms/typedTexts.ts'
import { tabFrom } from '../enterField.ts'
import { typesText } from '../typesText.ts'
import { holdPresses } from './holdPresses.ts'
import type { Lookup } from './Lookup.ts'
import { findMeant, type SelectOption } from './selectOption.ts'

interface Kept {
  /** Counts the texts typed. */
  turn: number
  /** An arrow key has marked an option. */
  isPointed: boolean
  isWaiting: boolean
  /** Leads to the next field, when Tab has asked for it. */
  goOn?: () => void
  queue: Promise<void>
}

interface Box {
  /** What the text is typed for. */
  record: Record<string, unknown>
  field: string
  lookup: Lookup
  combobox: ComboboxStore
  take: (option: SelectOption) => void
  /** The typed text has been taken, and the box holds no other one yet. */
  taken: () => void
}

/**
 * What Enter, Tab and leaving do with a typed text: they wait for its options and take the one that is meant. Where
 * several may be meant, Enter and Tab leave the list open, and the next press takes the marked one. Who keys on
 * meanwhile is already in the next field. A text that can't be taken stays, marked, and stops the save. The `keys` go on
 * the input; `settle` runs when it is left by a click.
 */
export function useTypedChoice(box: Box) {
  const { record, field, lookup, combobox } = box
  const typed = typedText(record, field)
  const take = useCallbackRef(box.take)
  const taken = useCallbackRef(box.taken)
  const kept = useRef<Kept>({ turn: 0, isPointed: false, isWaiting: false, queue: Promise.resolve() })

  /** Keeps what is typed, marks it with why it names no record, or drops it. */
  const type = (text?: string, fault?: string) =>
    keepTyped(record, field, text === undefined ? undefined : { text, fault })

  const wait = (text: string, input: HTMLInputElement, goOn?: () => void) => {
    const state = kept.current
    const { turn } = state
    const coming = lookup.hurry()
    Object.assign(state, { isWaiting: true, goOn })
    // A scanner's next code takes the place of this one, and its line comes after this one's.
    input.select()
    state.queue = state.queue.then(async () => {
      const options = await coming
      const meant = options && findMeant(options, text)
      const isOvertaken = turn !== state.turn
      const hasLeft = document.activeElement !== input
      if (meant) take(meant)
      else if (input.isConnected && (isOvertaken || hasLeft))
        notyHelper.notify(`${text}: ${t(faultOf(options))}`, 'warning')
      if (isOvertaken) return
      state.isWaiting = false
      if (meant) taken()
      else if (hasLeft || !options?.length) type(text, faultOf(options))
      if (meant && !hasLeft) {
        // The choice may have filled the next field, whose text is selected as it is entered.
        await Promise.resolve()
        goOn?.()
      }
    })
    holdPresses(state.queue)
  }

  const onKeyDownCapture = (event: KeyboardEvent<HTMLInputElement>) => {
    const state = kept.current
    const { key, shiftKey, currentTarget: input } = event
    const text = typed?.text
    if (key === 'ArrowDown' || key === 'ArrowUp') state.isPointed = true
    if (!text?.trim() || event.nativeEvent.isComposing) return
    if (state.isWaiting && isKeyedOn(event, state.goOn)) {
      // The field that has the focus now gets the key.
      if (state.goOn) state.goOn()
      else combobox.resetSelectedOption()
      return
    }
    if (key !== 'Enter' && key !== 'Tab') return
    // The mark has been seen: Tab leaves.
    if (key === 'Tab' && typed?.fault) return
    // A text that was left here is sought anew.
    if (!combobox.dropdownOpened) void lookup.seek(text)
    const pointed = state.isPointed ? lookup.options[combobox.getSelectedOptionIndex()] : undefined
    const ready = pointed ?? (lookup.isBusy ? undefined : lookup.options[0])
    if (ready) {
      take(ready)
      taken()
      if (key === 'Tab') return
    }
    event.preventDefault()
    event.stopPropagation()
    if (ready || state.isWaiting) return
    if (lookup.isBusy) return wait(text, input, key === 'Tab' ? () => tabFrom(input, shiftKey) : undefined)
    type(text, faultOf(lookup.options))
    input.select()
  }
  const onInput = () => Object.assign(kept.current, { turn: kept.current.turn + 1, isPointed: false, isWaiting: false })
  const settle = () => {
    const state = kept.current
    const { turn } = state
    const { text = '', fault } = typedText(record, field) ?? {}
    if (!text.trim() || fault || state.isWaiting) return
    state.isWaiting = true
    const settled = lookup.seek(text).then((options) => {
      if (turn !== state.turn) return
      state.isWaiting = false
      const meant = options && findMeant(options, text)
      // Into the record that it was typed for: the page may show the next one.
      if (meant) box.take(meant)
      type(...(meant ? [] : [text, faultOf(options)]))
    })
    holdPresses(settled)
  }
  return { typed, type, keys: { onKeyDownCapture, onInput }, settle }
}

/** Why none of the options that came for a text was taken; none came on a failure. */
const faultOf = (options: readonly SelectOption[] | undefined): string =>
  !options ? 'Loading failed' : options.length ? 'Please choose from the list.' : 'Data not found'

/** True for a key that is meant for the next field: any text or Tab after Tab, but only Enter or Tab after Enter. */
function isKeyedOn(event: KeyboardEvent, goOn: (() => void) | undefined): boolean {
  if (event.key === 'Tab') return true
  return goOn ? typesText(event) : event.key === 'Enter'
}
