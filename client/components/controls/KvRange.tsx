import { Button, Slider } from '@mantine/core'
import { observer } from 'mobx-react-lite'
import { toNumber } from '../../core/numbers.ts'
import type { FieldProps } from '../fieldProps.ts'
import { ControlFrame } from './ControlFrame.tsx'
import styles from './KvRange.module.css'
import { useControl, useStartValue } from './useControl.ts'

export interface RangeOptions {
  /** Value of a record that has none yet. */
  start?: number
  /** 0 when absent or above `max`. */
  min?: number
  /** 100 when absent. */
  max?: number
  /** 1 when absent or not positive; never outside `min` and `max`. */
  step?: number
}

/** A slider between two buttons that go to its ends. */
export const KvRange = observer(function KvRange(props: FieldProps<RangeOptions>) {
  const { min, max, step } = limitRange(props.options)
  const control = useControl(props)
  const { readOnly, change, element } = control
  const value = toNumber(control.value) ?? min
  useStartValue(props, props.options?.start)
  return (
    <ControlFrame control={control}>
      <div className={styles.range}>
        <Button variant="default" disabled={readOnly} onClick={() => change(min)}>
          {min}
        </Button>
        <Slider
          className={styles.slider}
          min={min}
          max={max}
          step={step}
          value={value}
          onChange={change}
          disabled={readOnly}
          thumbLabel={element['aria-label']}
          label={null}
          hiddenInputProps={{ id: element.id, name: element.name }}
        />
        <Button variant="default" disabled={readOnly} onClick={() => change(max)}>
          {value}/{max}
        </Button>
      </div>
    </ControlFrame>
  )
})

function limitRange({ min = 0, max = 100, step = 1 }: RangeOptions = {}) {
  const lowest = min > max ? 0 : min
  return { min: lowest, max, step: Math.min(Math.max(step, lowest), max) || 1 }
}
