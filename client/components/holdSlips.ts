/** Whatever a press can hit. */
const controls = 'a, button, label, input, select, textarea, tr, [role="option"], [data-closes]'
/**
 * What acts at once. Links, lists and the buttons in `[data-walked]` only lead on or type, and they lie on one spot: whoever
 * knows his way is quick there.
 */
const acting =
  'button:not([aria-expanded], [aria-haspopup]), input:is([type="checkbox"], [type="radio"]), [data-closes]'
/** These lie over what was there before and is often wanted next: beneath them only a double click goes astray. */
const floating = '.mantine-Popover-dropdown, [data-closes], [data-brief]'

/** Pixels around a press that are the same spot. */
const reach = 20
/** Milliseconds after which a press on the same spot is meant. */
const pause = 1000
/** Milliseconds within which two taps are a double click: of fingers no browser tells that. */
const doubleTap = 300

interface Press {
  control: Element
  looks: string
  /** What the page had of its kind. */
  known: WeakSet<Element>
  isFloating: boolean
  x: number
  y: number
  time: number
  /** When the control had left its place. */
  goneAt?: number
}

let last: Press | undefined
/** The beginning of a press by hand. Keys, screen readers and labels press without one. */
let begun: PointerEvent | undefined
let frame = 0
const watchSoon = () => (frame ||= requestAnimationFrame(watch))
const changes = new MutationObserver(watchSoon)

/**
 * The second press of a double click, or of an impatient finger, hits what has taken the first one's place, such as the
 * "SAVE" beneath a slide; and a key that is held down goes on pressing. Call once: from then on both do nothing.
 */
export function holdSlips(): void {
  const options = { capture: true, passive: true }
  addEventListener('pointerdown', (event) => (begun = event.width + event.height ? event : undefined), options)
  // Whoever scrolls or types meanwhile means his next press.
  for (const type of ['wheel', 'pointercancel', 'keydown']) addEventListener(type, forget, options)
  // A dragged scroll bar and the browser's own search move a list without any of these.
  addEventListener('scroll', watchSoon, options)
  // A box that is ticked tells so like one that is typed in.
  addEventListener('input', ({ target }) => target === last?.control || forget(), options)
  addEventListener('click', judge, { capture: true })
  addEventListener('keydown', refuseHeldKey, { capture: true })
}

function judge(event: MouseEvent) {
  const control = begun && controlOf(event.target)
  const isTap = begun?.pointerType === 'touch'
  begun = undefined
  if (!control) return
  watch()
  const { clientX: x, clientY: y, timeStamp: time } = event
  const isDouble = event.detail > 1 || (isTap && time - (last?.time ?? 0) < doubleTap)
  const isSlip =
    last?.goneAt !== undefined &&
    control.matches(acting) &&
    !control.closest('[data-walked]') &&
    !isSame(last, control) &&
    // A notice that has come up is closed by whoever has read it, however soon.
    (isDouble || !(last.isFloating || control.matches('[data-closes]'))) &&
    performance.now() - last.goneAt < pause &&
    Math.hypot(x - last.x, y - last.y) <= reach
  if (isSlip) return refuse(event)
  const known = new WeakSet(document.getElementsByTagName(control.localName))
  last = { control, looks: looksOf(control), known, isFloating: Boolean(control.closest(floating)), x, y, time }
  changes.observe(document, { subtree: true, childList: true, attributes: true })
}

/** Notes when the pressed control has gone. The veil of loading hides the page without changing it. */
function watch() {
  frame = 0
  if (!last || last.goneAt !== undefined) return
  const found = document.elementFromPoint(last.x, last.y)
  const control = controlOf(found)
  if (found?.closest('[data-blocks]') || (control && isSame(last, control))) return
  last.goneAt = performance.now()
  changes.disconnect()
}

function forget() {
  last = undefined
  changes.disconnect()
}

function controlOf(target: EventTarget | null): Element | undefined {
  const control = target instanceof Element ? target.closest(controls) : undefined
  return (control instanceof HTMLLabelElement && control.control) || control || undefined
}

/** The same, or the same drawn anew. */
const isSame = ({ control, known, looks }: Press, other: Element) =>
  control === other || (!known.has(other) && looks === looksOf(other))

/** What tells a control from others with the same name: its line, and the page or question that it belongs to. */
function looksOf(control: Element): string {
  const page = control.closest('[role="alertdialog"], [role="dialog"], main')
  const parts = [control, control.closest('tr, li, [role="listitem"]'), page?.querySelector('h1, h2')]
  return (
    [page, ...parts].map((part) => part?.getAttribute('aria-label')).join() +
    parts.map((part) => part?.textContent).join()
  )
}

function refuseHeldKey(event: KeyboardEvent) {
  const isWriting =
    event.target instanceof HTMLElement && event.target.matches('textarea, [contenteditable] *, [contenteditable]')
  // A scanner may end its code while the cashier's finger is still on Enter.
  const isHeld = event.repeat && keyBefore === event.key
  keyBefore = event.key
  if (isHeld && event.key === 'Enter' && !isWriting) refuse(event)
}
let keyBefore = ''

function refuse(event: Event) {
  event.preventDefault()
  event.stopImmediatePropagation()
}
