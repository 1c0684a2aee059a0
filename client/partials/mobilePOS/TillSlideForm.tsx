import { type ReactNode, useRef } from 'react'
import { PageHeading } from '../../components/PageHeading.tsx'
import styles from './TillSlide.module.css'
import { useSlideKeys } from './useSlideKeys.ts'

interface Props {
  /** Translated. */
  title: string
  /** Runs on Enter and on the button that submits. */
  submit: () => unknown
  /** It closes at once, and the next product is often tapped where its buttons were. */
  isBrief?: boolean
  children: ReactNode
  buttons: ReactNode
}

/** A slide of the till: figures above, wide buttons where the thumb is. */
export function TillSlideForm({ title, submit, isBrief, children, buttons }: Props) {
  const form = useRef<HTMLFormElement>(null)
  useSlideKeys(form)
  return (
    <form
      ref={form}
      className={styles.slide}
      data-brief={isBrief}
      noValidate
      onSubmit={(event) => {
        event.preventDefault()
        submit()
      }}
    >
      <PageHeading title={title} />
      {children}
      <footer>{buttons}</footer>
    </form>
  )
}
