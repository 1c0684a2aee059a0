import type { ComboboxStore } from '@mantine/core'
import { useCallbackRef } from '@mantine/hooks'
import { type KeyboardEvent, useRef } from 'react'
import { notyHelper } from '../../core/notices.ts'
import { t } from '../../core/translations.ts'
import { tabFrom } from '../enterField.ts'
import type { Lookup } from './Lookup.ts'
import { findMeant, type SelectOption } from './selectOption.ts'

interface Box {
  lookup: Lookup
  combobox: ComboboxStore
  typed: string | undefined
  /** Takes an option; with `isOvertaken` the box already holds the next text, which stays. */
  take: (option: SelectOption, isOvertaken?: boolean) => void
}

/**
 * What Enter and Tab do with a typed text: they wait for its options and take the one that is meant. Where several may
 * be meant the list stays open, and the next press takes the marked one. The answer goes on the input.
 */
export function useTypedChoice(box: Box) {
  const { lookup, combobox, typed } = box
  const take = useCallbackRef(box.take)
  const kept = useRef({ turn: 0, isPointed: false, isWaiting: false, queue: Promise.resolve() })

  const wait = (text: string, input: HTMLInputElement, goOn?: () => void) => {
    const state = kept.current
    const { turn } = state
    const coming = lookup.hurry()
    state.isWaiting = true
    // A scanner's next code takes the place of this one, and its line comes after this one's.
    input.select()
    state.queue = state.queue.then(async () => {
      const options = await coming
      const meant = options && findMeant(options, text)
      const isOvertaken = turn !== state.turn
      if (!isOvertaken) state.isWaiting = false
      if (!input.isConnected) return
      if (meant) take(meant, isOvertaken)
      else if (isOvertaken) notyHelper.notify(`${text}: ${t(options ? 'Data not found' : 'Loading failed')}`, 'warning')
      else if (!options?.length) lookup.markUnmatched()
      if (meant && !isOvertaken && document.activeElement === input) goOn?.()
    })
  }

  const onKeyDownCapture = (event: KeyboardEvent<HTMLInputElement>) => {
    const state = kept.current
    const { key, shiftKey, currentTarget: input } = event
    if (key === 'ArrowDown' || key === 'ArrowUp') state.isPointed = true
    if (!typed?.trim() || (key !== 'Enter' && key !== 'Tab') || event.nativeEvent.isComposing) return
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
  return { onKeyDownCapture, onInput }
}
