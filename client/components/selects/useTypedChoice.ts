import type { ComboboxStore } from '@mantine/core'
import { useCallbackRef } from '@mantine/hooks'
import { type KeyboardEvent, useRef } from 'react'
import { notyHelper } from '../../core/notices.ts'
import { t } from '../../core/translations.ts'
import { tabFrom } from '../enterField.ts'
import { typesText } from '../typesText.ts'
import { holdPresses } from './holdPresses.ts'
import type { Lookup } from './Lookup.ts'
import { findMeant, isNamed, type SelectOption } from './selectOption.ts'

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
  lookup: Lookup
  combobox: ComboboxStore
  typed: string | undefined
  /** Takes an option; with `isOvertaken` the box already holds the next text, which stays. */
  take: (option: SelectOption, isOvertaken?: boolean) => void
}

/**
 * What Enter and Tab do with a typed text: they wait for its options and take the one that is meant. Where several may
 * be meant the list stays open, and the next press takes the marked one. Who keys on meanwhile is already in the next
 * field. The `keys` go on the input.
 */
export function useTypedChoice(box: Box) {
  const { lookup, combobox, typed } = box
  const take = useCallbackRef(box.take)
  const kept = useRef<Kept>({ turn: 0, isPointed: false, isWaiting: false, queue: Promise.resolve() })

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
      if (!input.isConnected) return
      const hasLeft = document.activeElement !== input
      if (meant) take(meant, isOvertaken)
      else if (isOvertaken || hasLeft)
        notyHelper.notify(`${text}: ${t(options ? 'Data not found' : 'Loading failed')}`, 'warning')
      if (!meant && !isOvertaken && (hasLeft || !options?.length)) lookup.markUnmatched()
      if (meant && !isOvertaken && !hasLeft) {
        // The choice may have filled the next field, whose text is selected as it is entered.
        await Promise.resolve()
        goOn?.()
      }
      if (!isOvertaken) state.isWaiting = false
    })
    holdPresses(state.queue)
  }

  const onKeyDownCapture = (event: KeyboardEvent<HTMLInputElement>) => {
    const state = kept.current
    const { key, shiftKey, currentTarget: input } = event
    if (key === 'ArrowDown' || key === 'ArrowUp') state.isPointed = true
    if (!typed?.trim() || event.nativeEvent.isComposing) return
    if (state.isWaiting && isKeyedOn(event, state.goOn)) {
      // The field that has the focus now gets the key.
      if (state.goOn) state.goOn()
      else combobox.resetSelectedOption()
      return
    }
    if (key !== 'Enter' && key !== 'Tab') return
    // The mark has been seen: Tab leaves, and the box shows its value again.
    if (key === 'Tab' && lookup.isUnmatched) return
    const pointed = state.isPointed ? lookup.options[combobox.getSelectedOptionIndex()] : undefined
    const ready = pointed ?? (lookup.isBusy ? undefined : lookup.options[0])
    if (ready) take(ready)
    if (ready && key === 'Tab') return
    event.preventDefault()
    event.stopPropagation()
    if (ready || state.isWaiting) return
    if (lookup.isBusy) return wait(typed, input, key === 'Tab' ? () => tabFrom(input, shiftKey) : undefined)
    lookup.markUnmatched()
    input.select()
  }
  const onInput = () => Object.assign(kept.current, { turn: kept.current.turn + 1, isPointed: false, isWaiting: false })
  /** After a click elsewhere a code or name that was typed in full counts as taken by Tab; other texts are dropped. */
  const takeNamed = () => {
    const state = kept.current
    const { turn } = state
    if (!typed?.trim() || state.isWaiting || lookup.isUnmatched) return
    const taken = lookup.hurry().then((options = []) => {
      const meant = findMeant(options, typed)
      // Into the record that it was typed for: the page may show the next one.
      if (meant && isNamed(meant, typed) && turn === state.turn) box.take(meant, true)
    })
    holdPresses(taken)
  }
  return { keys: { onKeyDownCapture, onInput }, takeNamed }
}

/** True for a key that is meant for the next field: any text or Tab after Tab, but only Enter or Tab after Enter. */
function isKeyedOn(event: KeyboardEvent, goOn: (() => void) | undefined): boolean {
  if (event.key === 'Tab') return true
  return goOn ? typesText(event) : event.key === 'Enter'
}
