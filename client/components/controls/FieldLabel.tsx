import styles from './FieldLabel.module.css'

interface Props {
  /** Id of the control that a click on the label goes to. */
  id: string
  text: string
  mandatory?: boolean
}

/** The label of a field; mandatory ones are underlined and starred. */
export const FieldLabel = ({ id, text, mandatory }: Props) => (
  <label className={styles.label} htmlFor={id} data-mandatory={mandatory || undefined}>
    <span>{text}</span>
    {mandatory && (
      <b id={`${id}_isMandatory`} aria-hidden>
        *
      </b>
    )}
  </label>
)
