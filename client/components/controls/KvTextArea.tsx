/*
 * Edits a text of several lines in one of two ways: in a plain text area, or in the rich editor
 * when `options.editor` is set. Both show the same decoded text and share one control, which holds
 * the value, the message and the read-only state. The text area writes through `control.change`
 * here, while the rich editor gets the whole control and writes by itself.
 */
import { Input } from '@mantine/core'
import { observer } from 'mobx-react-lite'
import { lazy, Suspense } from 'react'
import { noteLength } from '../../../common/rules/usualLength.ts'
import { decodeHtmlEntity } from '../../forms/htmlEntities.ts'
import { inputAttributes } from '../../forms/inputAttributes.ts'
import type { FieldProps } from '../fieldProps.ts'
import { ControlFrame } from './ControlFrame.tsx'
import styles from './KvTextArea.module.css'
import { useControl } from './useControl.ts'

/**
 * Loaded when first shown, so a form with plain text areas alone doesn't fetch the editor.
 */
const RichText = lazy(() => import('./RichText.tsx'))

/** Other keys, such as `rows`, are attributes of the text area. */
export interface TextAreaOptions {
  /** Rich text, kept as HTML. */
  editor?: boolean
  /** Translation key shown when a mandatory text is missing. */
  message?: string
  [attribute: string]: unknown
}

/** Text of several lines. */
export const KvTextArea = observer(function KvTextArea(props: FieldProps<TextAreaOptions>) {
  const { options = {} } = props
  const control = useControl(props, undefined, options.message)
  // A value that isn't a string, such as null or a number, shows as empty text.
  const text = decodeHtmlEntity(typeof control.value === 'string' ? control.value : '')
  return (
    <ControlFrame control={control}>
      {options.editor ? (
        <Suspense fallback={<div className={styles.loading} />}>
          <RichText control={control} text={text} />
        </Suspense>
      ) : (
        <Input
          component="textarea"
          multiline
          rows={3}
          spellCheck
          autoCorrect="on"
          maxLength={noteLength}
          {...inputAttributes(options)}
          {...control.attributes}
          withAria={false}
          className={styles.area}
          readOnly={control.readOnly}
          error={Boolean(control.message)}
          value={text}
          onChange={(event) => control.change(event.currentTarget.value)}
        />
      )}
    </ControlFrame>
  )
})
