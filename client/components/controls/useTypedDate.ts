import { useState } from 'react'
import { plainDigits } from '../../../common/rules/plainDigits.ts'
import {
  completeTyped,
  kindOfFormat,
  maskDate,
  readTyped,
  type WallTime,
  type YearHints,
} from '../../forms/dateValue.ts'

interface Field {
  format: string
  hints: YearHints
  /** Takes each date that the text comes to spell, and nothing when it is emptied. */
  choose: (date: WallTime | undefined) => void
  /** Takes a text that was left and is no date. */
  keepText: (text: string) => void
}

/** The text in a date field from the first key until it is settled: entered, left, or replaced by a picked date. */
export function useTypedDate({ format, hints, choose, keepText }: Field) {
  const [text, setText] = useState<string>()

  const type = ({ value, selectionStart }: HTMLInputElement, isWriting = false) => {
    // The letters of a Chinese sign stand there until one is chosen, and whoever changes them ends that.
    if (isWriting && /\D$/.test(value)) return setText(value)
    // In the middle of the text the user corrects single digits: nothing moves then.
    const typed = selectionStart === value.length ? maskDate(value, format) : plainDigits(value)
    setText(typed)
    const date = readTyped(typed)
    if (date || !typed) choose(date)
  }
  const drop = () => setText(undefined)
  const settle = () => {
    drop()
    if (!text || readTyped(text)) return
    const meant = readTyped(completeTyped(text, kindOfFormat(format), hints))
    if (meant) choose(meant)
    else keepText(text)
  }
  return { text, type, settle, drop }
}
