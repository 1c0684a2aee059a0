import type { ReactNode } from 'react'
import { PageHeading } from '../../components/PageHeading.tsx'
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
export const TillSlideForm = ({ title, submit, children, buttons }: Props) => (
  <form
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
