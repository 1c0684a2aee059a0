import { useEffect, useRef } from 'react'
import { failed } from '../../forms/validation.ts'

/**
 * Opens once the part of the page that holds the field that failed a check of one of the records; the field itself then
 * takes the cursor. The component must be an observer.
 */
export function useFailedField(records: readonly Record<string, unknown>[], show: (field: string) => void): void {
  const failure = failed.get()
  const shown = useRef<typeof failure>(undefined)
  useEffect(() => {
    if (!failure || shown.current === failure || !records.includes(failure.record)) return
    // What was refused may have no field here: the user goes on to any other part of the page.
    show(failure.field)
    shown.current = failure
  })
}
