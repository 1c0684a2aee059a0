import { Checkbox } from '@mantine/core'
import { runInAction } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { isBlank } from '../../forms/checkText.ts'
import type { FieldProps } from '../fieldProps.ts'
import { ControlFrame } from './ControlFrame.tsx'
import styles from './KvCheckBox.module.css'
import { useControl } from './useControl.ts'

interface Props extends FieldProps {
  /** Label beside the box, translated. */
  text?: string
  /** Values written; "1" and "0" when absent. */
  trueValue?: string
  falseValue?: string
}

/** A box to tick, kept as one of two texts. */
export const KvCheckBox = observer(function KvCheckBox({ text, trueValue = '1', falseValue = '0', ...props }: Props) {
  const { record, field } = props
  const control = useControl(props)
  const { value, readOnly, change, element } = control
  const isChecked = value === true || String(value) === trueValue
  const settled = isChecked ? trueValue : falseValue
  // Other values that came with a record are put into one of the two; a record without a value keeps none.
  useEffect(() => {
    if (!isBlank(value) && value !== settled) runInAction(() => (record[field] = settled))
  }, [value, settled, record, field])
  return (
    <ControlFrame control={control}>
      <Checkbox
        {...element}
        classNames={{ body: styles.body, input: styles.input, label: styles.label }}
        label={text}
        disabled={readOnly}
        checked={isChecked}
        onChange={(event) => change(event.currentTarget.checked ? trueValue : falseValue)}
      />
    </ControlFrame>
  )
})
