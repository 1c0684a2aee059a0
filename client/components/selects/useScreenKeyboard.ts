import { useState } from 'react'
import { isTouched } from '../isTouched.ts'

/**
 * Attributes of a select's text box: on touch screens the first touch lists the options, the next brings the keyboard
 * to search them.
 */
export function useScreenKeyboard(isOpen: boolean) {
  const [isWanted, setWanted] = useState(false)
  if (isWanted && !isOpen) setWanted(false)
  return isTouched
    ? { inputMode: isWanted ? ('search' as const) : ('none' as const), onPointerDown: () => setWanted(isOpen) }
    : {}
}
