import { Switch } from '@mantine/core'
import { observer } from 'mobx-react-lite'
import { t } from '../../core/translations.ts'
import type { FieldProps } from '../fieldProps.ts'
import { ControlFrame } from './ControlFrame.tsx'
import styles from './KvToggleButton.module.css'
import { useControl, useStartValue } from './useControl.ts'

export interface ToggleOptions {
  /** "normal" when absent. */
  size?: 'normal' | 'small'
  /** Shown, but can't be changed. */
  disable?: boolean
  /** Value of a record that has none yet. */
  setDefault?: boolean
  /** Stands beside it while it is on: what that means; a translation key. */
  on?: string
}

/** A switch for yes and no. It shows 1, "1" and true as on, and writes true and false. */
export const KvToggleButton = observer(function KvToggleButton(props: FieldProps<ToggleOptions>) {
  const { options = {} } = props
  const control = useControl({ ...props, readOnly: props.readOnly || options.disable, mandatory: false })
  const { value, readOnly, change, element } = control
  useStartValue(props, options.setDefault, isUndefined)
  const isOn = value === true || value === 1 || value === '1'
  return (
    <ControlFrame control={control}>
      <Switch
        {...element}
        classNames={{ root: styles.root, body: styles.body, track: styles.track, label: styles.label }}
        label={isOn && options.on && t(options.on)}
        wrapperProps={{ 'data-small': options.size === 'small' || undefined }}
        withThumbIndicator={false}
        disabled={readOnly}
        checked={isOn}
        onChange={(event) => change(event.currentTarget.checked)}
      />
    </ControlFrame>
  )
})

const isUndefined = (value: unknown) => value === undefined
