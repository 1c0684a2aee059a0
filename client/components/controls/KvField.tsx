import { Suspense } from 'react'
import { observer } from 'mobx-react-lite'
import { t, textFor } from '../../core/translations.ts'
import type { ColumnDefinition } from '../../forms/definitions.ts'
import { hintOf } from '../../forms/validation.ts'
import type { FieldProps } from '../fieldProps.ts'
import { usePageScreen } from '../pageScreen.ts'
import { FieldLabel } from './FieldLabel.tsx'
import { controlOf } from './controlOf.tsx'
import styles from './KvField.module.css'
import { controlId } from './useControl.ts'

interface Props extends Pick<FieldProps, 'record' | 'message' | 'changed'> {
  column: ColumnDefinition
  /** Locks the field whatever its definition says. */
  readOnly?: boolean
  /** The label stands above the control on wide screens too, as in search panels. */
  above?: boolean
}

/** A field of a form: its label, its control, and what is wrong with it. */
export const KvField = observer(function KvField({ column, record, message, changed, above, ...props }: Props) {
  const { id: name, title, type, options } = column
  const readOnly = props.readOnly || column.readonly
  // What can't be changed isn't asked for.
  const mandatory = column.mandatory && !readOnly
  // The service may name a kind that has no control here: its label shows alone.
  const Control = controlOf[type] ?? NoControl
  const screen = usePageScreen()
  const id = controlId(name, screen)
  const label = textFor(screen, labelOf(column))
  return (
    <div className={above ? styles.above : styles.field} data-type={type}>
      {type !== 'leaveTableInfo' && <FieldLabel id={id} text={label} mandatory={mandatory} />}
      <Suspense fallback={<div className={styles.loading} />}>
        <Control
          name={name}
          record={record}
          field={name}
          mandatory={mandatory}
          readOnly={readOnly}
          options={options}
          message={message ?? hintOf(record, name)}
          label={label || t(title)}
          changed={changed}
        />
      </Suspense>
    </div>
  )
})

const NoControl = () => null

/** A check box is labelled by the first of its options; every other field by its title. */
function labelOf({ type, title, options }: ColumnDefinition): string {
  if (type !== 'checkbox') return title
  const [first] = Object.values(options)
  return String((first as { columnName?: string } | undefined)?.columnName ?? '')
}
