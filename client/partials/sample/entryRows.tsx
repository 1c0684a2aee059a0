import { Button, Checkbox, Group, NativeSelect, TextInput, type TextInputProps } from '@mantine/core'
import { IconHelp, IconPaperclip } from '@tabler/icons-react'
import { runInAction } from 'mobx'
import type { ReactNode } from 'react'
import { ControlButton } from '../../components/controls/ControlButton.tsx'
import { KvDatePicker } from '../../components/controls/KvDatePicker.tsx'
import { KvNumberBox } from '../../components/controls/KvNumberBox.tsx'
import { KvTagInput } from '../../components/selects/KvTagInput.tsx'
import type { ColumnDefinition, ControlType, FieldOptions } from '../../forms/definitions.ts'
import styles from './samples.module.css'

type Values = Record<string, unknown>

/** Draws a control that no definition names. */
type Draw = (id: string, record: Values) => ReactNode

export type EntryRow = readonly [
  title: string,
  control: ControlType | Draw,
  options?: FieldOptions,
  state?: Partial<ColumnDefinition>,
]

const listChoices = (length: number, word = 'Option') =>
  Array.from({ length }, (_, at) => ({ value: at + 1, text: `${word} ${at + 1}` }))
const put = (record: Values, field: string, value: unknown) => runInAction(() => (record[field] = value))
const bind = (id: string, record: Values, field = id) => ({
  id,
  value: (record[field] as string | undefined) ?? '',
  onChange: (event: { target: { value: string } }) => put(record, field, event.target.value),
})
const number =
  (sections: TextInputProps): Draw =>
  (id, record) => <TextInput {...bind(id, record)} type="number" {...sections} />

const withHint: Draw = (id, record) => (
  <TextInput
    {...bind(id, record)}
    description={Boolean(record.hasHint) && 'A hint tells what belongs here.'}
    inputWrapperOrder={['input', 'description']}
    rightSection={
      <ControlButton
        icon={IconHelp}
        title="Hint"
        pressed={Boolean(record.hasHint)}
        press={() => put(record, 'hasHint', !record.hasHint)}
      />
    }
  />
)

const dfFormat = 'DD/MM/YYYY HH:mm'
const openPicker: Draw = (id, record) => (
  <div className={styles.byHand}>
    <KvDatePicker name={id} record={record} field="moment" options={{ dfFormat, dfDate: '2015-02-09' }} />
    <small>Type day, month, year and time, or pick them below.</small>
    <KvDatePicker
      name="openPicker"
      label="Calendar"
      record={record}
      field="moment"
      options={{ dfFormat, inline: true }}
    />
  </div>
)

const checkBoxes: Draw = (id, record) => (
  <Group id={id}>
    {listChoices(3, 'Checkbox').map(({ text }) => (
      <Checkbox
        key={text}
        label={text}
        checked={Boolean(record[text])}
        onChange={() => put(record, text, !record[text])}
      />
    ))}
  </Group>
)

const uploading: Draw = (id) => (
  <Button id={id} variant="default" loading>
    Choose file
  </Button>
)

const uploaded: Draw = (id) => (
  <TextInput id={id} readOnly value="document.pdf" leftSection={<IconPaperclip size={18} stroke={1.6} aria-hidden />} />
)

/** What the rows that are drawn by hand begin with. */
export const entryStart = { title: 'Mr.', tags: 'AA,BB,CC', colour: '#005d6e' }

/** The rows of the entry mock-up: every kind of field. */
export const entryRows: readonly EntryRow[] = [
  ['LABEL', 'text', { value: ':TEST:' }, { readonly: true }],
  ['TEXT', 'text'],
  ['MANDATORY', 'text', {}, { id: 'MANDATORY', mandatory: true }],
  ['PASSWORD', 'password'],
  ['SELECT BOX', (id, record) => <NativeSelect {...bind(id, record, 'title')} data={['Mr.', 'Ms.']} />],
  ['NAME', (id, record) => <TextInput {...bind(id, record)} leftSection={String(record.title)} />],
  ['TEXTBOX WITH BUTTON', 'text', { spanBtSearch: true }],
  ['TEXTBOX WITH TOOLTIP', withHint],
  ['DESCRIPTION', 'textarea', { rows: 5 }],
  ['WYSIWYG Editor', 'textarea', { rows: 5, editor: true }],
  ['NUMBER', 'text', { validation_type: 'number', decimals: 2 }],
  [
    'NUMBER WITH LIMIT',
    (id, record) => <KvNumberBox name={id} record={record} field={id} options={{ min: 1, max: 10 }} />,
  ],
  ['RANGE', 'range', { min: 1, max: 100, start: 20 }],
  ['RANGE BY STEP BY 200,000', 'range', { min: 200_000, max: 3_000_000, step: 200_000, start: 400_000 }],
  ['NUMBER WITH PREFIX', number({ leftSection: 'RM' })],
  ['NUMBER WITH POSTFIX', number({ rightSection: 'kg' })],
  ['NUMBER WITH PREFIX AND POSTFIX', number({ leftSection: 'RM', rightSection: '/kg' })],
  ['DATE-TIME', openPicker],
  ['DATE-TIME', 'text', { value: '09 March 2015' }],
  ['OPTIONAL DATE-TIME', 'date', { dfEnabled: true, dfDate: '2015-02-09' }],
  ['UNSELECTED OPTIONAL DATE-TIME', 'date', { dfEnabled: true }],
  ['TIME', 'time', { dfFormat: 'HH:mm' }],
  ['RADIO BOX', 'radioBox', { data: listChoices(3) }],
  ['ENUM', 'radioEnum', Object.fromEntries(listChoices(3, 'Radio').entries())],
  ['CHECK BOX', 'checkbox', { first: { columnName: 'CHECK BOX' } }],
  ['BOOLEAN', 'boolean'],
  ['CHECK BOX ENUM', checkBoxes],
  ['SELECT BOX WITH FILTER', 'select', { data: listChoices(6).map(({ value, text }) => ({ id: value, text })) }],
  ['TAGS INPUT', (id, record) => <KvTagInput name={id} record={record} field="tags" />],
  ['SWITCH BOX / MOVE ITEM', 'switchBox', { data: listChoices(6) }],
  ['SWITCH BOX / MOVE ITEM WITH LIMIT 3', 'switchBox', { data: listChoices(6), limit: 3 }],
  ['PICTURE', 'picture'],
  ['UPLOAD', 'fileupload'],
  ['UPLOADING', uploading],
  ['UPLOADED', uploaded],
  ['COLOR PICKER', (id, record) => <TextInput {...bind(id, record, 'colour')} type="color" />],
]
