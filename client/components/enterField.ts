/** Selects the fields that take input, the resting cells of a grid among them. */
export const openFields =
  'input:not([readonly], :disabled, [type="hidden"]), textarea:not([readonly], :disabled), [data-face]:not([aria-readonly])'

/**
 * Puts the cursor into a field as the Tab key does: what is typed next replaces its text, so 500 typed over "0.00" is
 * 500.
 */
export function enterField(field: HTMLElement | null | undefined, options?: FocusOptions): void {
  field?.focus(options)
  if (field instanceof HTMLInputElement) field.select()
}

/** Moves the focus on as the Tab key does, for a field that has held the key back. */
export function tabFrom(field: HTMLElement, isBackwards: boolean): void {
  const stops = [
    ...document.querySelectorAll<HTMLElement>('input, textarea, select, button, a[href], [tabindex]'),
  ].filter(
    (stop) => stop.tabIndex >= 0 && !stop.matches(':disabled') && !stop.closest('[inert]') && stop.checkVisibility(),
  )
  const dialog = field.closest('[role="dialog"]')
  const within = dialog ? stops.filter((stop) => dialog.contains(stop)) : stops
  enterField(within[within.indexOf(field) + (isBackwards ? -1 : 1)])
}
