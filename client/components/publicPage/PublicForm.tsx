import type { ReactNode } from 'react'
import { enterField } from '../enterField.ts'
import classes from './PublicForm.module.css'

interface Props {
  submit: () => unknown
  /** Name of the field that the user goes back to when no field is marked as wrong. */
  retry?: string
  children: ReactNode
}

/** The form of a public page. After a refused try the cursor stands where the next one begins. */
export const PublicForm = ({ submit, retry, children }: Props) => (
  <form
    className={classes.form}
    noValidate
    onSubmit={(event) => {
      event.preventDefault()
      const form = event.currentTarget
      void Promise.resolve(submit()).then(() => requestAnimationFrame(() => form.isConnected && goToFault(form, retry)))
    }}
  >
    {children}
  </form>
)

function goToFault(form: HTMLFormElement, retry?: string) {
  const field = form.querySelector<HTMLElement>(retry ? `[aria-invalid], [name=${retry}]` : '[aria-invalid]')
  enterField(field)
}
