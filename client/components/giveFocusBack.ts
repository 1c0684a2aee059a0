/** Ref of a part that floats or slides in and takes the focus: when it goes, the focus returns to where it was. */
export function giveFocusBack(element: HTMLElement | null): (() => void) | undefined {
  const before = document.activeElement
  if (!element) return undefined
  return () => {
    // Whoever has moved on already keeps the focus where it is.
    const isStillHere = element.contains(document.activeElement) || document.activeElement === document.body
    if (isStillHere && before instanceof HTMLElement) before.focus()
  }
}
