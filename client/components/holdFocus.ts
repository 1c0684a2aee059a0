/** Ref of a part that floats or slides in: it takes the focus, and when it goes the focus returns to where it was. */
export function holdFocus(element: HTMLElement | null): (() => void) | undefined {
  const before = document.activeElement
  if (!element) return undefined
  element.tabIndex = -1
  element.focus({ preventScroll: true })
  return () => {
    // Whoever has moved on already keeps the focus where it is.
    const isStillHere = element.contains(document.activeElement) || document.activeElement === document.body
    if (isStillHere && before instanceof HTMLElement) before.focus()
  }
}
