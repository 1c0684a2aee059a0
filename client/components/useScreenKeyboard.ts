import { useState } from 'react'
import { isTouched } from './isTouched.ts'

/**
 * Attributes of a text box that opens a list or a calendar: on touch screens the first touch does that, the next brings
 * the keyboard.
 */
export function useScreenKeyboard(isOpen: boolean) {
  const [isWanted, setWanted] = useState(false)
  if (isWanted && !isOpen) setWanted(false)
  return isTouched
    ? { inputMode: isWanted ? ('search' as const) : ('none' as const), onPointerDown: () => setWanted(isOpen) }
    : {}
}
