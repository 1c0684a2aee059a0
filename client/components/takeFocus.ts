import { isTouched } from './isTouched.ts'

/**
 * Gives the focus to the field that asks for it, unless something has it already. A field that appears in a hidden place
 * can't take it. On touch screens it would bring the keyboard up over the page.
 */
export function takeFocus(place: ParentNode | null): void {
  if (document.activeElement === document.body && !isTouched)
    place?.querySelector<HTMLElement>('[data-autofocus]')?.focus()
}
