/*
 * Shows a record's picture together with the buttons that replace or delete it. `KvPicture` gets
 * the record and the field themselves, while a new picture and the null of a deletion both go
 * through the control's `change`.
 */
import { IconTrash } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { t } from '../../core/translations.ts'
import { isBlank } from '../../forms/checkText.ts'
import type { FieldProps } from '../fieldProps.ts'
import { ControlButton } from './ControlButton.tsx'
import { ControlFrame } from './ControlFrame.tsx'
import { KvPicture } from './KvPicture.tsx'
import styles from './PictureField.module.css'
import { type CameraOptions, PictureButtons } from './PictureButtons.tsx'
import { useControl } from './useControl.ts'

/** The picture of a record in its form. A new one is kept as a data address until the record is saved. */
export const PictureField = observer(function PictureField(props: FieldProps<CameraOptions>) {
  const control = useControl(props)
  // A read-only field shows the picture without buttons. Deleting is offered only while there is a
  // value, and it writes null rather than empty text.
  const { value, readOnly, change, element } = control
  return (
    <ControlFrame control={control}>
      <div id={element.id} role="group" aria-label={props.label} className={styles.field}>
        <KvPicture name={props.name} record={props.record} field={props.field} label={props.label} />
        {!readOnly && <PictureButtons options={props.options} taken={change} />}
        {!readOnly && !isBlank(value) && (
          <ControlButton beside icon={IconTrash} title={t('Delete')} press={() => change(null)} />
        )}
      </div>
    </ControlFrame>
  )
})
