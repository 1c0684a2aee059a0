import { useEffect } from 'react'
import { modals } from '../../core/modals.ts'
import { failed } from '../../forms/validation.ts'
import { usePageScreen } from '../pageScreen.ts'

/** Failures that have led to their field: where the cursor goes next is the user's. */
const entered = new WeakSet<object>()

/**
 * Puts the cursor into a field that failed a check or was refused; `find` answers its element. The component must be an
 * observer.
 */
export function useFailedFocus(record: object, field: string, find: () => HTMLElement | null): void {
  const screen = usePageScreen()
  const failure = failed.get()
  // A slide that covers the page keeps the cursor until it closes.
  const isFree = Boolean(screen?.context.modalName) || !modals.open.length
  useEffect(() => {
    if (!failure || failure.record !== record || failure.field !== field || !isFree || entered.has(failure)) return
    const element = find()
    if (!element) return
    element.focus()
    entered.add(failure)
  })
}
