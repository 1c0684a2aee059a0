import type { ComponentProps } from 'react'
import { PlainButton } from '../PlainButton.tsx'
import classes from './WideButton.module.css'

/** A button as wide as the panel of a public page. */
export const WideButton = (props: ComponentProps<typeof PlainButton>) => (
  <PlainButton className={classes.button} {...props} />
)
