import type { KeyboardEvent } from 'react'
import { enterField, openFields } from '../enterField.ts'
import { isTouched } from '../isTouched.ts'
import { keepKeysFor } from '../keysAhead.ts'

const places = `${openFields}, [data-main]`

/** Where a form takes input, in order; the button that saves comes last. */
const placesOf = (form: HTMLElement): HTMLElement[] =>
  [...form.querySelectorAll<HTMLElement>(places)].filter((place) => place.tabIndex >= 0 && place.checkVisibility())

/** Puts the cursor into the first field. Touch screens would cover the form with their keyboard. */
export function focusFirst(form: HTMLElement): void {
  if (!form.isConnected || isTouched) return
  // A page stays hidden until its texts are there.
  if (form.checkVisibility({ visibilityProperty: true })) enterField(placesOf(form)[0], { preventScroll: true })
  else requestAnimationFrame(() => focusFirst(form))
}

/**
 * Puts the cursor into the first field once a slide that closes has given it back; what is typed meanwhile waits. The answer
 * calls it off.
 */
export function focusFirstSoon(form: HTMLElement | null): () => void {
  const calledOff = new AbortController()
  const entered = new Promise<void>((resolve) => {
    const frame = requestAnimationFrame(() => {
      if (form) focusFirst(form)
      resolve()
    })
    calledOff.signal.addEventListener('abort', () => {
      cancelAnimationFrame(frame)
      resolve()
    })
  })
  keepKeysFor(entered)
  return () => calledOff.abort()
}

/**
 * Enter leads from a field to the next one, and from the last to the button that saves. It never presses a button by
 * itself. In a text of several lines it begins the next line.
 */
export function moveOn(event: KeyboardEvent<HTMLFormElement>): void {
  if (event.target instanceof HTMLInputElement) moveOnFrom(event.target, event)
}

/** The same for forms that are keyed one after the other: a text of several lines is left too, unless Shift is held. */
export function moveOnFast(event: KeyboardEvent<HTMLFormElement>): void {
  if (event.target instanceof HTMLTextAreaElement && !event.shiftKey) moveOnFrom(event.target, event)
  else moveOn(event)
}

function moveOnFrom(from: HTMLInputElement | HTMLTextAreaElement, event: KeyboardEvent<HTMLFormElement>) {
  if (event.key !== 'Enter' || event.defaultPrevented) return
  event.preventDefault()
  const all = placesOf(event.currentTarget)
  enterField(all.slice(all.indexOf(from) + 1).find((place) => !isPassedOver(place, from)))
}

/** A group of radio buttons is one field, entered at its chosen button. */
function isPassedOver(place: HTMLElement, from: HTMLElement & { name: string }): boolean {
  if (!(place instanceof HTMLInputElement) || place.type !== 'radio') return false
  const chosen = place.form?.querySelector(`input[name="${CSS.escape(place.name)}"]:checked`) ?? place
  return place.name === from.name || chosen !== place
}
