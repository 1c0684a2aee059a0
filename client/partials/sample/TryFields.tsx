/*
 * Lets controls be tried side by side: one observable record takes the values of all fields, and
 * each row shows its control, the value now in the record and the settings. Start values are put
 * in before the first render.
 */
import { observable } from 'mobx'
import { observer } from 'mobx-react-lite'
import { Suspense, useState } from 'react'
import { FieldLabel } from '../../components/controls/FieldLabel.tsx'
import type { FieldSample } from './sample.ts'
import styles from './TryFields.module.css'

/** Controls one below the other, each with its settings and with the value that it writes. */
export function TryFields({ fields }: { fields: readonly FieldSample[] }) {
  const [record] = useState(() => {
    const starts: Record<string, unknown> = {}
    // The key must be worked out as in TryField, or the control would read another entry: the
    // third field without a field setting uses field2. A start of undefined adds no key, whereas 0
    // or false does.
    for (const [at, { start, settings }] of fields.entries())
      if (start !== undefined) starts[settings?.field ?? `field${at}`] = start
    return observable(starts)
  })
  return fields.map((sample, at) => <TryField key={at} sample={sample} own={`field${at}`} record={record} />)
}

/**
 * As an observer it reads its own value, so a change redraws the rows that read that entry, not
 * the whole list.
 */
const TryField = observer(function TryField({
  sample,
  own,
  record,
}: {
  sample: FieldSample
  own: string
  record: Record<string, unknown>
}) {
  const { title, Control, settings = {} } = sample
  const { field = own, name = own } = settings
  return (
    <div className={styles.row}>
      <FieldLabel id={name} text={title} mandatory={settings.mandatory} />
      <Suspense>
        <Control record={record} label={title} {...settings} name={name} field={field} />
      </Suspense>
      <dl className={styles.facts}>
        <dt>Value</dt>
        <dd>
          <output>{write(record[field])}</output>
        </dd>
        <dt>Settings</dt>
        <dd>{write(settings)}</dd>
      </dl>
    </div>
  )
})

/** A value as a developer writes it. */
const write = (value: unknown) =>
  JSON.stringify(value, null, 1)
    ?.replace(/\n\s*/g, ' ')
    .replace(/"(\w+)":/g, '$1:') ?? 'undefined'
