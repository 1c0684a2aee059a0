import { NumberInput, Switch } from '@mantine/core'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { t } from '../../core/translations.ts'
import { NoData } from './Section.tsx'
import styles from './KvWidgetSettings.module.css'

interface Props {
  /** Tag of the widget whose settings are edited. */
  target: string
  /** The settings; edited in place. */
  configs: Record<string, unknown>
}

/** Fields for the settings of one kind of widget. */
export const KvWidgetSettings = observer(function KvWidgetSettings({ target, configs }: Props) {
  const [limit] = useState(Number(configs.limit ?? 3))
  const shortcut = (setting: string, label: string) => (
    <Switch
      label={t(label)}
      checked={configs[setting] === true}
      onChange={(event) => (configs[setting] = event.currentTarget.checked)}
    />
  )
  switch (target) {
    case 'kv-wgt-open-frequent':
    case 'kv-wgt-open-recent':
      return (
        <NumberInput
          label={t('Total show item (current: {{limit}}):', { limit })}
          min={1}
          max={3}
          clampBehavior="strict"
          allowDecimal={false}
          value={Number(configs.limit ?? 3)}
          onChange={(value) => (configs.limit = Number(value) || 3)}
        />
      )
    case 'kv-wgt-time-attendance':
      return (
        <div className={styles.switches}>
          {shortcut('timeAttendanceQR', 'Time Attendance QR')}
          {shortcut('timeAttendance', 'Time Attendance Clock-in/out Anywhere')}
        </div>
      )
    default:
      return <NoData text={t('This widget has no settings.')} />
  }
})
