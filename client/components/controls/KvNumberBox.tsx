import { Input } from '@mantine/core'
import { observer } from 'mobx-react-lite'
import { inputAttributes } from '../../forms/inputAttributes.ts'
import type { FieldProps } from '../fieldProps.ts'
import { figureKeys } from '../figureKeys.ts'
import { keepOnWheel } from '../keepOnWheel.ts'
import { ControlFrame } from './ControlFrame.tsx'
import { useControl } from './useControl.ts'

/** Other keys, such as `min` and `step`, are attributes of the input. */
export interface NumberBoxOptions {
  /** Translation key shown when a mandatory number is missing. */
  message?: string
  [attribute: string]: unknown
}

/** A number. A fraction that reaches five digits is dropped. */
export const KvNumberBox = observer(function KvNumberBox(props: FieldProps<NumberBoxOptions>) {
  const { options = {} } = props
  const control = useControl(props, undefined, options.message)
  return (
    <ControlFrame control={control} align="right">
      <Input
        step="any"
        autoComplete="off"
        {...inputAttributes(options)}
        {...control.attributes}
        withAria={false}
        type="number"
        onWheel={keepOnWheel}
        inputMode={figureKeys(Number(options.min ?? -1) < 0)}
        readOnly={control.readOnly}
        error={Boolean(control.message)}
        value={typeof control.value === 'string' || typeof control.value === 'number' ? control.value : ''}
        onChange={(event) => control.change(event.currentTarget.value.replace(/\.\d{5,}/, ''))}
      />
    </ControlFrame>
  )
})
