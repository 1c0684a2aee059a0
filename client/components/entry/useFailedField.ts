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
  useEffect(() => {
    if (!failure || shown.current === failure || !records.includes(failure.record)) return
    show(failure.field)
    const element = screen?.find<ControlHandle>(failure.field)?.element
    if (!element) return
    element.focus()
    shown.current = failure
  })
}
