import type { ReactNode } from 'react'
import { enterField } from '../enterField.ts'
import { useSubmit } from '../useSubmit.ts'
import classes from './PublicForm.module.css'

interface Props {
  submit: () => unknown
  /** Name of the field that the user goes back to when no field is marked as wrong. */
  retry?: string
  children: ReactNode
}

/** The form of a public page. After a refused try the cursor stands where the next one begins. */
export function PublicForm({ submit, retry, children }: Props) {
  const goOn = (form: HTMLFormElement) => requestAnimationFrame(() => form.isConnected && goToFault(form, retry))
  return (
    <form className={classes.form} noValidate onSubmit={useSubmit(submit, goOn)}>
      {children}
    </form>
  )
}

function goToFault(form: HTMLFormElement, retry?: string) {
  const field = form.querySelector<HTMLElement>(retry ? `[aria-invalid], [name=${retry}]` : '[aria-invalid]')
  enterField(field)
}
