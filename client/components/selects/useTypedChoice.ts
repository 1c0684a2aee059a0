import { useCombobox } from '@mantine/core'
import { useCallbackRef } from '@mantine/hooks'
import { type FormEvent, type KeyboardEvent, useRef } from 'react'
import { notyHelper } from '../../core/notices.ts'
import { t } from '../../core/translations.ts'
import { keepTyped, typedText } from '../../forms/typedTexts.ts'
import { tabFrom } from '../enterField.ts'
import { typesText } from '../typesText.ts'
import { useLayer } from '../useLayer.ts'
import { holdPresses } from './holdPresses.ts'
import type { Lookup } from './Lookup.ts'
import { findMeant, type SelectOption } from './selectOption.ts'

/** How far a typed text is on its way to a record. Each change of the text begins anew at "typed". */
type Stage =
  /** Enter and Tab take its best option. */
  | { is: 'typed' }
  /** Enter and Tab take the option that an arrow key has marked. */
  | { is: 'pointed' }
  /** It was entered or left before its options had come. After Tab, `goOn` leads to the next field. */
  | { is: 'awaited'; goOn?: () => void }

interface Box {
  /** What the text is typed for. */
  record: Record<string, unknown>
  field: string
  lookup: Lookup
  take: (option: SelectOption) => void
  /** The typed text has been taken, and the box holds no other one yet. */
  taken: () => void
}

/**
 * The list of a select box and what is typed to search it. Enter, Tab and leaving wait for the options of the text and
 * take the one that is meant. Where several may be meant, Enter and Tab leave the list open, and the next press takes
 * the marked one. Who keys on meanwhile is already in the next field; who points at an option or chooses one isn't
 * overtaken by a late answer. A text that can't be taken stays, marked, and stops the save. The `keys` go on the input;
 * `settle` runs when it is left by a click.
 */
export function useTypedChoice(box: Box) {
  const { record, field, lookup } = box
  const typed = typedText(record, field)
  const take = useCallbackRef(box.take)
  const taken = useCallbackRef(box.taken)
  const stage = useRef<Stage>({ is: 'typed' })
  /** Texts are taken in the order in which they were typed. */
  const queue = useRef(Promise.resolve())
  /** Ends the wait for the options of a text; gone once the text is taken or given up. */
  const waits = useRef(new Map<Stage, () => void>())
  /** Options that `combobox` counts by. */
  const listed = useRef(lookup.options)

  /** Keeps what stands in the box, and marks it with why it names no record. */
  const keep = (text: string, fault?: string) => keepTyped(record, field, { text, fault })
  const drop = () => {
    giveUp(stage.current)
    keepTyped(record, field)
  }

  const waitFor = (awaited: Stage, coming: Promise<readonly SelectOption[] | undefined>) => {
    const end = new Promise<undefined>((resolve) => waits.current.set(awaited, () => resolve(undefined)))
    return Promise.race([coming, end])
  }
  const giveUp = (awaited: Stage) => {
    waits.current.get(awaited)?.()
    waits.current.delete(awaited)
  }
  /** The user has chosen: what is still looked up comes too late to take its place. */
  const giveUpAll = () => [...waits.current.keys()].forEach(giveUp)

  const combobox = useCombobox({
    // A text that was left in the box is sought anew.
    onDropdownOpen: () => void (typed?.text.trim() ? lookup.seek(typed.text) : lookup.list(record[field])),
    onDropdownClose: (source) => {
      // Escape drops the text, and an option was taken already; all that is left is a click elsewhere.
      if (source === 'unknown') settle()
      else drop()
      combobox.resetSelectedOption()
      lookup.stop()
    },
  })
  useLayer(combobox.dropdownOpened && (() => combobox.closeDropdown()))

  const onInput = ({ currentTarget: input }: FormEvent<HTMLInputElement>) => {
    if (!input.value) giveUp(stage.current)
    stage.current = { is: 'typed' }
  }

  const onKeyDownCapture = (event: KeyboardEvent<HTMLInputElement>) => {
    const { key } = event
    if (event.nativeEvent.isComposing) return
    if ((key === 'ArrowDown' || key === 'ArrowUp') && lookup.options.length) {
      giveUp(stage.current)
      stage.current = { is: 'pointed' }
    }
    if (!typed?.text.trim()) return
    if (stage.current.is === 'awaited') keyOn(event, stage.current.goOn)
    // Who has seen the mark may leave by Tab.
    else if (key === 'Enter' || (key === 'Tab' && !typed.fault)) enter(event, typed.text)
  }

  const findPointed = () =>
    stage.current.is === 'pointed' ? listed.current[combobox.getSelectedOptionIndex()] : undefined

  /** Follows a new list: what an arrow key has marked stays marked. False when nothing was, or it has gone. */
  const keepPointed = useCallbackRef(() => {
    const pointed = findPointed()
    listed.current = lookup.options
    const at = lookup.options.findIndex(({ id }) => id === pointed?.id)
    if (at >= 0) combobox.selectOption(at)
    return at >= 0
  })

  const enter = (event: KeyboardEvent<HTMLInputElement>, text: string) => {
    const { key, shiftKey, currentTarget: input } = event
    const pointed = findPointed()
    // A text that was left here is sought anew, and so is one whose search has failed.
    if (!pointed) void lookup.seek(text)
    const option = pointed || (lookup.isBusy ? undefined : lookup.options[0])
    if (!option || key === 'Enter') holdBack(event)
    if (option) {
      take(option)
      taken()
    } else if (lookup.isBusy) {
      takeLater(text, input, key === 'Tab' ? () => tabFrom(input, shiftKey) : undefined)
    } else {
      keep(text, faultOf(lookup.options))
      input.select()
    }
  }

  const takeLater = (text: string, input: HTMLInputElement, goOn?: () => void) => {
    const awaited: Stage = { is: 'awaited', goOn }
    stage.current = awaited
    const coming = waitFor(awaited, lookup.hurry())
    // A scanner's next code takes the place of this one, and its line comes after this one's.
    input.select()
    queue.current = queue.current.then(async () => {
      const options = await coming
      if (!waits.current.delete(awaited)) return
      const meant = options && findMeant(options, text)
      const isOvertaken = stage.current !== awaited
      const hasLeft = document.activeElement !== input
      if (meant) take(meant)
      else if (input.isConnected && (isOvertaken || hasLeft))
        notyHelper.notify(`${text}: ${t(faultOf(options))}`, 'warning')
      if (isOvertaken) return
      stage.current = { is: 'typed' }
      if (!meant) {
        // Where several may be meant, the list stays open.
        if (hasLeft || !options?.length) keep(text, faultOf(options))
        return
      }
      taken()
      // The choice may have filled the next field, whose text is selected as it is entered.
      await Promise.resolve()
      if (!hasLeft) goOn?.()
    })
    holdPresses(queue.current)
  }

  /** A key that comes while the options are awaited. */
  const keyOn = (event: KeyboardEvent, goOn?: () => void) => {
    const { key } = event
    if (!goOn) {
      // It leads to the next field by itself, unless the list takes it.
      if (key === 'Enter' || key === 'Tab') combobox.resetSelectedOption()
    } else if (key === 'Enter') holdBack(event)
    // The field that has the focus now gets the key.
    else if (key === 'Tab' || typesText(event)) goOn()
  }

  const settle = () => {
    const { text = '', fault } = typedText(record, field) ?? {}
    if (!text.trim() || fault || stage.current.is === 'awaited') return
    const awaited: Stage = { is: 'awaited' }
    stage.current = awaited
    const settled = waitFor(awaited, lookup.seek(text)).then((options) => {
      if (!waits.current.delete(awaited) || stage.current !== awaited) return
      stage.current = { is: 'typed' }
      const meant = options && findMeant(options, text)
      if (!meant) return keep(text, faultOf(options))
      // Into the record that it was typed for: the page may show the next one.
      box.take(meant)
      drop()
    })
    holdPresses(settled)
  }
  return { combobox, typed, keep, drop, giveUpAll, keepPointed, keys: { onKeyDownCapture, onInput }, settle }
}

/** Why none of the options that came for a text was taken; none came on a failure. */
const faultOf = (options: readonly SelectOption[] | undefined): string =>
  !options ? 'Loading failed' : options.length ? 'Please choose from the list.' : 'Data not found'

const holdBack = (event: KeyboardEvent) => {
  event.preventDefault()
  event.stopPropagation()
}
