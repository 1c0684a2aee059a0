import { endedSignIn } from '../core/endedSignIn.ts'
import { modals } from '../core/modals.ts'
import { notices } from '../core/notices.ts'
import { tabFrom } from './enterField.ts'
import { typesText } from './typesText.ts'
import { isWriting } from './writing.ts'

/** The slides that have taken the cursor. */
const standing = new Set<string>()
/** What else the next keys are meant for and is still on its way. */
const awaited = new Set<object>()
let held: KeyboardEvent[] = []
/** The slides that the held keys are meant for and that haven't come yet. */
let wanted: string[] = []
let timer: ReturnType<typeof setTimeout> | undefined

/** These open the slides of the till, and must not overtake what was typed for the one before. */
const slideKey = /^F[289]$/

/**
 * People type ahead of the page: the quantity before its slide stands, the next line before the article is there. Call
 * once: from then on such keys wait, and are typed into the field that they are meant for.
 */
export function keepKeysAhead(): void {
  addEventListener('keydown', keep, { capture: true })
}

/**
 * Keys wait until `coming` has ended. When it ends with false, what they were meant for doesn't come, and they are dropped:
 * elsewhere they would change something else. `first` waits too.
 */
export function keepKeysFor(coming: Promise<unknown>, first?: KeyboardEvent): void {
  awaited.add(coming)
  if (first) hold(first)
  void coming
    .catch(() => false)
    .then((isThere) => {
      awaited.delete(coming)
      if (isThere === false) held = []
    })
}

/** Says that a slide has taken the cursor. The answer says that it has given it back. */
export function takeKeys(slide: string): () => void {
  standing.add(slide)
  wanted = wanted.filter((id) => id !== slide)
  return () => void standing.delete(slide)
}

const comingSlides = () => modals.open.map(({ id }) => id).filter((id) => !standing.has(id))
const isWaiting = () => awaited.size > 0 || comingSlides().length > 0 || standing.size > modals.open.length

function keep(event: KeyboardEvent) {
  // So a browser tells that it has filled a box itself. Nobody has pressed a key.
  if (!event.key) return event.stopImmediatePropagation()
  // A password is meant for no slide.
  if (endedSignIn.isShown) return
  const isTyped =
    event.isTrusted &&
    !isWriting(event) &&
    (typesText(event) || /^(Enter|Tab|Backspace)$/.test(event.key) || slideKey.test(event.key))
  // A question comes in between, and its keys are its own. Whoever calls it off means nothing more to be typed.
  if (event.key === 'Escape') held = []
  if (isTyped && !notices.current?.buttons && (held.length || isWaiting())) hold(event)
}

function hold(event: KeyboardEvent) {
  event.preventDefault()
  event.stopImmediatePropagation()
  if (!held.length) wanted = []
  // One that has waited already comes before those behind it.
  held = event.isTrusted ? [...held, event] : [event, ...held]
  wanted.push(...comingSlides())
  typeSoon()
}

const typeSoon = () => {
  timer ??= setTimeout(typeNext, 10)
}

/** Types one key at a time: it may be the one that opens the next slide. */
function typeNext() {
  timer = undefined
  const isReady = !isWaiting() && !notices.current?.buttons && !endedSignIn.isShown
  // Such a slide was closed before it stood.
  if (isReady && wanted.length) held = []
  const next = isReady ? held.shift() : undefined
  if (next) press(next)
  if (held.length) typeSoon()
}

/** Does what the browser does for a key. */
function press({ key, code, shiftKey, timeStamp }: KeyboardEvent) {
  const place = (document.activeElement ?? document.body) as HTMLElement
  const again = new KeyboardEvent('keydown', { key, code, shiftKey, bubbles: true, cancelable: true })
  // What was typed by hand must not pass for a scan.
  Object.defineProperty(again, 'timeStamp', { value: timeStamp })
  if (!place.dispatchEvent(again) || slideKey.test(key)) return
  const isPressed = place.matches(key === ' ' ? 'button, [type="checkbox"], [type="radio"]' : 'button, a')
  if (key === 'Tab') tabFrom(place, shiftKey)
  else if (isPressed && /^(Enter| )$/.test(key)) place.click()
  else if (key === 'Backspace') document.execCommand('delete')
  else if (key !== 'Enter') document.execCommand('insertText', false, key)
  else if (place instanceof HTMLInputElement) place.form?.querySelector<HTMLElement>('[type="submit"]')?.click()
}
