import { useWindowEvent } from '@mantine/hooks'
import { type ReactNode, useRef } from 'react'
import { PageHeading } from '../../components/PageHeading.tsx'
import { typesText } from '../../components/typesText.ts'
import { notices } from '../../core/notices.ts'
import styles from './TillSlide.module.css'

interface Props {
  /** Translated. */
  title: string
  /** Runs on Enter and on the button that submits. */
  submit: () => unknown
  children: ReactNode
  buttons: ReactNode
}

/** A slide of the till: figures above, wide buttons where the thumb is. */
export function TillSlideForm({ title, submit, children, buttons }: Props) {
  const form = useRef<HTMLFormElement>(null)
  // What is typed goes to the main box. A scan would otherwise end by pressing the last button once more.
  useWindowEvent('keydown', (event) => {
    const isElsewhere = event.target instanceof HTMLInputElement || notices.current?.buttons
    const find = (boxes: string) => form.current?.querySelector<HTMLInputElement>(boxes)
    if (typesText(event) && event.key !== ' ' && !isElsewhere)
      (find('input[data-autofocus], [data-autofocus] input') ?? find('input'))?.focus()
  })
  return (
    <form
      ref={form}
      className={styles.slide}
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
