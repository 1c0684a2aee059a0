import { observer } from 'mobx-react-lite'
import { KvButton } from '../../components/controls/KvButton.tsx'
import { KvField } from '../../components/controls/KvField.tsx'
import { KvDataEntry } from '../../components/entry/KvDataEntry.tsx'
import type { ColumnDefinition, ControlType, FieldOptions, TabDefinition } from '../../forms/definitions.ts'
import { noRules, type ValidationRules } from '../../forms/validation.ts'
import type SampleCtrl from '../../screens/sample/SampleCtrl.ts'
import { HandMadeFields } from './HandMadeFields.tsx'
import { openDialog } from './SampleDialog.tsx'
import type { SampleGroup } from './sample.ts'
import styles from './samples.module.css'

type Field = readonly [title: string, type: ControlType, options?: FieldOptions, state?: Partial<ColumnDefinition>]

const listChoices = (length: number) => Array.from({ length }, (_, at) => ({ value: at + 1, text: `Option ${at + 1}` }))
const choices = listChoices(3)
const category = { model: 'Category', optId: 'cate_no', optText: ['cate_code', 'cate_name1'] }
const leave = { approval_name1: 'Annual Leave', budget_number: 14, budget_balance: 9.5, budget_end_date: '2027-03-31' }

const tab = (id: string, title: string, fields: readonly Field[]): TabDefinition => ({
  id,
  title,
  active: id === 'texts',
  colDefs: fields.map(([name, type, options = {}, state]) => ({ id: name, title: name, type, options, ...state })),
})

/** A form with every kind of field. */
const tabs = [
  tab('texts', 'Texts', [
    ['TEXT', 'text'],
    ['MANDATORY', 'text', {}, { mandatory: true }],
    ['READ ONLY', 'text', { value: ':TEST:' }, { readonly: true }],
    ['PASSWORD', 'password'],
    ['TEXTBOX WITH BUTTON', 'text', { spanBtRemove: true }],
    ['PHONE', 'phone'],
  ]),
  tab('longTexts', 'Long Texts', [
    ['DESCRIPTION', 'textarea', { rows: 5 }],
    ['WYSIWYG Editor', 'textarea', { editor: true }],
  ]),
  tab('numbers', 'Numbers and Dates', [
    ['NUMBER', 'text', { validation_type: 'number', decimals: 2 }, { mandatory: true }],
    ['RANGE', 'range', { start: 20 }],
    ['RANGE BY STEP BY 200,000', 'range', { min: 200_000, max: 3_000_000, step: 200_000, start: 400_000 }],
    ['DATE', 'date', { dfFormat: 'DD/MM/YYYY' }],
    ['DATE-TIME', 'date', { dfFormat: 'DD/MM/YYYY HH:mm' }],
    ['OPTIONAL DATE-TIME', 'date', { dfEnabled: true, dfDate: '2015-02-09' }],
    ['UNSELECTED OPTIONAL DATE-TIME', 'date', { dfEnabled: true }],
    ['TIME', 'time', { dfFormat: 'HH:mm' }],
  ]),
  tab('choices', 'Choices', [
    ['SELECT BOX WITH FILTER', 'select', category],
    ['SWITCH BOX / MOVE ITEM', 'switchBox', { data: listChoices(6) }],
    ['SWITCH BOX / MOVE ITEM WITH LIMIT 3', 'switchBox', { data: listChoices(6), limit: 3 }],
    ['RADIO BOX', 'radioBox', { data: choices }],
    ['ENUM', 'radioEnum', Object.fromEntries(choices.entries())],
    ['CHECK BOX', 'checkbox', { first: { columnName: 'CHECK BOX' } }],
    ['BOOLEAN', 'boolean'],
  ]),
  tab('others', 'Files and Others', [
    ['UPLOAD', 'fileupload'],
    ['PICTURE', 'picture'],
    ['STATUS', 'approvalStatus'],
    ['LEAVE', 'leaveTableInfo', { leave }],
    ['PASSWORD CHANGER', 'passwordChanger'],
  ]),
]

const quick = [
  {
    ...tab('quick', 'Quick Mode', []),
    active: true,
    colDefs: tabs.flatMap(({ colDefs }) => colDefs.filter(({ mandatory }) => mandatory)),
  },
]
const rules: ValidationRules = { ...noRules(), require: ['MANDATORY', 'NUMBER'], number: ['NUMBER'] }
const rejectMessages = [{ message: 'Please attach the receipt.', date: '24/12/2026' }]

const DataEntrySample = observer(({ screen }: { screen: SampleCtrl }) => (
  <KvDataEntry
    pageTitle="DATA ENTRY"
    rowData={screen.record}
    tabDefs={tabs}
    quickComponents={quick}
    rejectMessages={rejectMessages}
    isNew
    allowReset
    create={(record) => screen.save(record, rules)}
  >
    <HandMadeFields />
  </KvDataEntry>
))

const PageSlideSample = observer(({ screen }: { screen: SampleCtrl }) => (
  <div className={styles.slides}>
    {Array.from({ length: 22 }, (_, at) => (
      <div key={at}>
        <KvField
          column={{ id: `text${at}`, title: 'TEXTBOX WITH BUTTON', type: 'text', options: {} }}
          record={screen.record}
        />
        <KvButton title="OPEN" press={() => openDialog('default', 'DEFAULT MODAL')} />
      </div>
    ))}
  </div>
))

export const entrySamples: SampleGroup = {
  DataEntry: { title: 'Data Entry', isPage: true, Content: DataEntrySample },
  PageSlide: {
    title: 'Page Slide',
    heading: 'DATA ENTRY WITH CHILD',
    component: 'modalHelper',
    Content: PageSlideSample,
  },
}
