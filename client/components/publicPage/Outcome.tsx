import { IconAlertTriangle, IconCircleCheck } from '@tabler/icons-react'
import type { ReactNode } from 'react'
import classes from './Outcome.module.css'

interface Props {
  /** The check mark, or the warning sign. */
  isGood: boolean
  title: string
  /** Sentences, one a line. */
  texts?: readonly string[]
  /** The way on. */
  children?: ReactNode
}

/** How a public page's work has ended. Screen readers tell it at once. */
export function Outcome({ isGood, title, texts = [], children }: Props) {
  const Mark = isGood ? IconCircleCheck : IconAlertTriangle
  return (
    <div className={classes.outcome} data-good={isGood || undefined}>
      <div role="status">
        <Mark size={48} stroke={1.4} aria-hidden />
        <h1 className={classes.title}>{title}</h1>
        {texts.map((text) => (
          <p key={text} className={classes.text}>
            {text}
          </p>
        ))}
      </div>
      {children}
    </div>
  )
}
