import type { KeyboardEvent } from 'react'

const fields = 'input:not([readonly], :disabled, [type="hidden"]), textarea:not([readonly], :disabled), [data-main]'

/** Enter leads from a field to the next one, and from the last to the button that saves. It never presses a button by itself. */
export function moveOn(event: KeyboardEvent<HTMLFormElement>): void {
  const from = event.target
  if (event.key !== 'Enter' || event.defaultPrevented || event.nativeEvent.isComposing || !(from instanceof HTMLInputElement)) return
  event.preventDefault()
  const all = [...event.currentTarget.querySelectorAll<HTMLElement>(fields)].filter(
    (field) => field === from || (field.tabIndex >= 0 && field.checkVisibility()),
  )
  all[all.indexOf(from) + 1]?.focus()
}
