import type { ButtonHTMLAttributes } from 'react'
import classes from './PlainButton.module.css'

interface Props extends ButtonHTMLAttributes<HTMLButtonElement> {
  /** The one button that leads on. */
  main?: boolean
}

/** The standard button for notices and public pages, which show before the styles of the forms are loaded. */
export const PlainButton = ({ main, className = '', ...attributes }: Props) => (
  <button type="button" className={`${classes.button} ${className}`} data-main={main || undefined} {...attributes} />
)
