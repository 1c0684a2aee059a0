import { useEffect, useRef } from 'react'
import { failed } from '../../forms/validation.ts'
import type { ControlHandle } from '../controls/ControlHandle.ts'
import { usePageScreen } from '../pageScreen.ts'

/**
 * Leads once to the field that failed a check of one of the records: `show` opens the part of the page that holds it.
 * The component must be an observer.
 */
export function useFailedField(records: readonly Record<string, unknown>[], show: (field: string) => void): void {
  const screen = usePageScreen()
  const failure = failed.get()
  const shown = useRef<typeof failure>(undefined)
  const entered = useRef<typeof failure>(undefined)
  useEffect(() => {
    if (!failure || entered.current === failure || !records.includes(failure.record)) return
    // What was refused may have no field here: the user goes on to any other part of the page.
    if (shown.current !== failure) show(failure.field)
    shown.current = failure
    const element = screen?.find<ControlHandle>(failure.field)?.element
    if (!element) return
    element.focus()
    entered.current = failure
  })
}
