import { observable } from 'mobx'
import { observer } from 'mobx-react-lite'
import { type ReactNode, useState } from 'react'
import { FieldLabel } from '../../components/controls/FieldLabel.tsx'
import { KvButton } from '../../components/controls/KvButton.tsx'
import { KvField } from '../../components/controls/KvField.tsx'
import fieldStyles from '../../components/controls/KvField.module.css'
import { KvTabGroup } from '../../components/controls/KvTabGroup.tsx'
import { moveOn } from '../../components/entry/moveOn.ts'
import progressStyles from '../../components/frame/KvProgressBar.module.css'
import { noRules } from '../../forms/validation.ts'
import type SampleCtrl from '../../screens/sample/SampleCtrl.ts'
import { type EntryRow, entryRows, entryStart } from './entryRows.tsx'
import { openDialog } from './SampleDialog.tsx'
import type { SampleGroup } from './sample.ts'
import styles from './samples.module.css'

type Values = Record<string, unknown>

/** A tabbed form whose first tab holds the rows. RESET begins it anew. */
function TabbedForm(props: { rows: (record: Values) => ReactNode; save: (record: Values) => void; busy?: boolean }) {
  const begin = (round: number) => ({ round, record: observable<Values>({ ...entryStart }) })
  const [{ round, record }, setState] = useState(() => begin(0))
  const tabs = [
    { title: 'COMPANY', selected: true, content: <div className={styles.dialog}>{props.rows(record)}</div> },
    ...['ADDRESS', 'BILLING', 'MISC'].map((title) => ({ title })),
  ]
  return (
    <form className={styles.entry} noValidate onSubmit={(event) => event.preventDefault()} onKeyDown={moveOn}>
      <h2>CREATE NEW ITEM</h2>
      <KvTabGroup key={round} id="entryTabs" tabs={tabs} />
      <p className={styles.line}>
        <KvButton title="RESET" press={() => setState(begin(round + 1))} />
        <KvButton title="SAVE" mode="primary" press={() => props.save(record)} />
        {props.busy && <KvButton title="SAVING..." disabled />}
      </p>
      {props.busy && (
        <div className={progressStyles.bar} role="progressbar" aria-label="SAVING..." aria-valuenow={100} />
      )}
    </form>
  )
}

const Row = observer(({ id, row, record }: { id: string; row: EntryRow; record: Values }) => {
  const [title, control, options = {}, state] = row
  return typeof control === 'string' ? (
    <KvField column={{ id, title, type: control, options, ...state }} record={record} />
  ) : (
    <div className={fieldStyles.field}>
      <FieldLabel id={id} text={title} />
      {control(id, record)}
    </div>
  )
})

const DataEntrySample = ({ screen }: { screen: SampleCtrl }) => (
  <TabbedForm
    busy
    rows={(record) => entryRows.map((row, at) => <Row key={at} id={`entry${at}`} row={row} record={record} />)}
    save={(record) => screen.save(record, { ...noRules(), require: ['MANDATORY'] })}
  />
)

const slideRows = (record: Values) => (
  <div className={styles.slides}>
    {Array.from({ length: 22 }, (_, at) => (
      <div key={at}>
        <Row id={`text${at}`} row={['TEXTBOX WITH BUTTON', 'text']} record={record} />
        <KvButton title="OPEN" press={() => openDialog('modalDetail', 'default', 'DEFAULT MODAL')} />
      </div>
    ))}
  </div>
)

const PageSlideSample = ({ screen }: { screen: SampleCtrl }) => (
  <TabbedForm rows={slideRows} save={(record) => screen.save(record, noRules())} />
)

export const entrySamples: SampleGroup = {
  DataEntry: { title: 'DATA ENTRY', component: 'KvTabGroup, KvField', Content: DataEntrySample },
  PageSlide: { title: 'DATA ENTRY WITH CHILD', component: 'modalHelper', Content: PageSlideSample },
}
