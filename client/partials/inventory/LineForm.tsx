/*
 * Frames the fields passed as children with the buttons to close, delete and save. It keeps no
 * state: each button calls the function it was given, and closing the slide is left to those.
 */
import { Button } from '@mantine/core'
import type { ReactNode } from 'react'
import { ButtonBar } from '../../components/entry/ButtonBar.tsx'
import { moveOn } from '../../components/entry/moveOn.ts'
import { t } from '../../core/translations.ts'
import styles from './SlidePage.module.css'

/**
 * Saving hangs on the button's press, as the form's own submit is prevented and does nothing else.
 */
type Props = Record<'close' | 'remove' | 'save', () => void> & { children: ReactNode }

/** The fields of one line in a slide, with the buttons that end it. */
export const LineForm = ({ close, remove, save, children }: Props) => (
  <form className={styles.page} noValidate onSubmit={(event) => event.preventDefault()} onKeyDown={moveOn}>
    {children}
    <ButtonBar
      isModal
      start={
        <>
          <Button variant="default" onClick={close}>
            {t('Close')}
          </Button>
          <Button variant="subtle" color="red" onClick={remove}>
            {t('Delete')}
          </Button>
        </>
      }
    >
      <Button data-main onClick={save}>
        {t('Save')}
      </Button>
    </ButtonBar>
  </form>
)
