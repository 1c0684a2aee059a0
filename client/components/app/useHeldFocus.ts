import { type RefObject, useEffect, useRef, useState } from 'react'
import { enterField } from '../enterField.ts'
import { isTouched } from '../isTouched.ts'

const focusable =
  'a[href], button:not(:disabled), input:not(:disabled), select:not(:disabled), textarea:not(:disabled), [tabindex]:not([tabindex="-1"])'
const fields = 'input:not(:disabled), select:not(:disabled), textarea:not(:disabled)'

/**
 * Takes the focus into an element once it is ready and gives it back when the element goes. While the element is on
 * top, Tab stays inside. `[data-autofocus]` names the first place to go, or holds it; else it is the first field, as soon as there
 * is one.
 */
export function useHeldFocus<T extends HTMLElement>(isReady: boolean, isOnTop = true): RefObject<T | null> {
  const place = useRef<T>(null)
  const [before] = useState(() => document.activeElement)
  useEffect(() => {
    const element = place.current
    if (!isReady || !element) return
    const stop = enter(element)
    return () => {
      stop()
      if (before instanceof HTMLElement && before.isConnected) before.focus({ preventScroll: true })
    }
  }, [isReady, before])
  useEffect(() => {
    const element = place.current
    if (!isReady || !isOnTop || !element) return
    const turn = (event: KeyboardEvent) => {
      if (event.key !== 'Tab' || !element.checkVisibility()) return
      const all = stops(element)
      const edge = event.shiftKey ? all[0] : all.at(-1)
      if (document.activeElement !== edge && element.contains(document.activeElement)) return
      event.preventDefault()
      ;(event.shiftKey ? all.at(-1) : all[0])?.focus()
    }
    document.addEventListener('keydown', turn)
    return () => document.removeEventListener('keydown', turn)
  }, [isReady, isOnTop])
  return place
}

const stops = (element: HTMLElement) =>
  [...element.querySelectorAll<HTMLElement>(focusable)].filter((one) => one.checkVisibility())

/** Forms often arrive later than their panel: until then the panel itself has the focus. */
function enter(element: HTMLElement): () => void {
  const goToFirst = () => {
    // On touch screens a field would bring the keyboard up over the page.
    const first =
      element.querySelector<HTMLElement>('[data-autofocus]') ??
      (isTouched ? null : element.querySelector<HTMLElement>(fields))
    enterField(first?.querySelector<HTMLElement>(fields) ?? first, { preventScroll: true })
    return Boolean(first)
  }
  const observer = new MutationObserver(() => {
    if (document.activeElement !== element || goToFirst()) observer.disconnect()
  })
  if (!goToFirst()) {
    element.focus({ preventScroll: true })
    observer.observe(element, { childList: true, subtree: true })
  }
  return () => observer.disconnect()
}
