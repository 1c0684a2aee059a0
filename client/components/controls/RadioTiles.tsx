/*
 * Draws a group of radio inputs as tiles over one control. The group element carries the label and
 * the states for screen readers, the inputs carry focus and choice, and a choice goes to `change`
 * as text.
 */
import { observer } from 'mobx-react-lite'
import { t } from '../../core/translations.ts'
import type { FieldProps } from '../fieldProps.ts'
import { ControlFrame } from './ControlFrame.tsx'
import styles from './RadioTiles.module.css'
import { useControl } from './useControl.ts'

export interface RadioChoice {
  value: string | number
  /** Translation key. */
  text: string
}

/** A few choices side by side, one of them chosen. The value is kept as text. */
export const RadioTiles = observer(function RadioTiles({
  choices,
  ...props
}: FieldProps & { choices: readonly RadioChoice[] }) {
  const control = useControl(props)
  const { readOnly, change, element } = control
  const value = control.value as string | number | null | undefined
  // The id also serves as the `name` of the inputs, which makes the browser treat them as one
  // group, and as the start of their own ids.
  const { id, ref, onBlur } = element
  return (
    <ControlFrame control={control}>
      <div
        id={id}
        role="radiogroup"
        className={styles.tiles}
        aria-label={element['aria-label']}
        aria-required={element['aria-required']}
        aria-invalid={element['aria-invalid']}
        aria-describedby={element['aria-describedby']}
        aria-readonly={readOnly || undefined}
      >
        {choices.map((choice, at) => {
          // Compared as text, so a record with the number 2 marks the choice "2" and the other way
          // round.
          const isChosen = `${value}` === String(choice.value)
          // When read-only, the chosen tile stays enabled and can still take the focus; `onChange`
          // then writes nothing.
          return (
            <label key={String(choice.value)} className={styles.tile}>
              <input
                ref={isChosen || at === 0 ? ref : undefined}
                type="radio"
                id={`${id}_${at}`}
                name={id}
                value={choice.value}
                checked={isChosen}
                disabled={readOnly && !isChosen}
                onChange={() => !readOnly && change(String(choice.value))}
                onBlur={onBlur}
              />
              <span>{t(choice.text)}</span>
            </label>
          )
        })}
      </div>
    </ControlFrame>
  )
})
