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
  const [written, write] = useState<{ text: string; typed: string }>()

  const type = ({ value, selectionStart }: HTMLInputElement, isWriting = false) => {
    // In the middle of the text the user corrects single digits: nothing moves then.
    const typed = selectionStart === value.length ? maskDate(value, format) : plainDigits(value)
    // The letters of a Chinese sign, and a date that is dictated, stand there as they are until they are complete: whoever
    // changes them ends that, and the rest would be written behind.
    write({ text: isWriting ? value : typed, typed })
    const date = readTyped(typed)
    if (date || !typed) choose(date)
  }
  const drop = () => write(undefined)
  const settle = () => {
    drop()
    const { typed } = written ?? {}
    if (!typed || readTyped(typed)) return
    const meant = readTyped(completeTyped(typed, kindOfFormat(format), hints))
    if (meant) choose(meant)
    else keepText(typed)
  }
  return { text: written?.text, type, settle, drop }
}
