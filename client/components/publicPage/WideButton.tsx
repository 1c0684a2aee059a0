import type { ButtonHTMLAttributes } from 'react'
import classes from './WideButton.module.css'

interface Props extends ButtonHTMLAttributes<HTMLButtonElement> {
  /** The one button that leads on. */
  main?: boolean
}

/** A button as wide as the panel of a public page. */
export const WideButton = ({ main, ...attributes }: Props) => (
  <button type="button" className={classes.button} data-main={main || undefined} {...attributes} />
)
