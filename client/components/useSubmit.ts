import { type FormEvent, useRef } from 'react'

/**
 * Handler of a form's submission. Enter pressed again while the first is still at work does nothing: it would send a
 * second mail, or make a second company. `done` gets the form afterwards.
 */
export function useSubmit(submit: () => unknown, done?: (form: HTMLFormElement) => void) {
  const isRunning = useRef(false)
  const run = async (form: HTMLFormElement) => {
    isRunning.current = true
    try {
      await submit()
    } finally {
      isRunning.current = false
    }
    done?.(form)
  }
  return (event: FormEvent<HTMLFormElement>): void => {
    event.preventDefault()
    if (!isRunning.current) void run(event.currentTarget)
  }
}
