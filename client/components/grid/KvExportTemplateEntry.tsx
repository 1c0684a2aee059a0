import { IconGripVertical } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { modalHelper } from '../../core/modals.ts'
import { redirect } from '../../core/router.ts'
import type { Screen } from '../../core/screen.ts'
import { loadParts, t } from '../../core/translations.ts'
import { noteEdit } from '../../forms/edits.ts'
import type { Row } from '../../forms/tableConfig.ts'
import { KvButton } from '../controls/KvButton.tsx'
import { KvTextBox } from '../controls/KvTextBox.tsx'
import { KvToggleButton } from '../controls/KvToggleButton.tsx'
import { controlId } from '../controls/useControl.ts'
import { ButtonBar } from '../entry/ButtonBar.tsx'
import { PageHeading } from '../PageHeading.tsx'
import { usePageScreen } from '../pageScreen.ts'
import { keyOf } from './keyOf.ts'
import styles from './KvExportTemplateEntry.module.css'
import { sortByDragging } from './sortByDragging.ts'

/** What a report writes into a spreadsheet: its name and its columns in order. */
export interface ExportTemplate {
  header: Row & { trh_name?: string; trm_no?: number }
  details: (Row & { trdt_display_name?: string; trdt_field_sort?: number })[]
}

type Operation = (template: ExportTemplate) => void

interface Props {
  /** Translation key. */
  pageTitle: string
  /** Observable; fields write into it. */
  rowData: ExportTemplate
  /** The template is new. */
  isMaster: boolean
  isModal: boolean
  readOnly?: boolean
  /** Buttons of the page. */
  create?: Operation
  update?: Operation
  delete?: Operation
  /** Buttons of the modal page. */
  add?: Operation
  edit?: Operation
  remove?: Operation
}

void loadParts('Entry', 'Grid')

/** The form of an export template. Its fields are put in order by dragging, or with the arrow keys on their handles. */
export const KvExportTemplateEntry = observer(function KvExportTemplateEntry(props: Props) {
  const { pageTitle, rowData, readOnly } = props
  const { header, details } = rowData
  const buttons = listButtons(props)
  const draw = ({ title, press, kind }: TemplateButton) => (
    <KvButton key={title} title={t(title)} mode={kind} press={() => press?.(rowData)} />
  )
  return (
    <form name="template" className={styles.form} onSubmit={(event) => event.preventDefault()}>
      <PageHeading title={t(pageTitle)} />
      <div className={styles.line}>
        <label htmlFor={controlId('trh_name', usePageScreen())}>{t('Template Name')}</label>
        <KvTextBox name="trh_name" record={header} field="trh_name" mandatory readOnly={readOnly} />
      </div>
      <ol className={styles.fields}>
        {details.map((detail, index) => (
          <Field key={keyOf(detail)} details={details} detail={detail} index={index} readOnly={readOnly} />
        ))}
      </ol>
      <ButtonBar isModal={props.isModal} start={buttons.filter(({ kind }) => kind !== 'primary').map(draw)}>
        {buttons.filter(({ kind }) => kind === 'primary').map(draw)}
      </ButtonBar>
    </form>
  )
})

interface TemplateButton {
  title: string
  press?: Operation
  kind?: 'primary' | 'danger'
}

function listButtons(props: Props): TemplateButton[] {
  const { isMaster, isModal } = props
  const leave: TemplateButton = isModal
    ? { title: 'CLOSE', press: () => modalHelper.close('reportExportEntryModal') }
    : {
        title: 'BACK TO LIST',
        press: ({ header }) => redirect(`/SetupUtilities/ExportTemplate/ListHeader/${header.trm_no ?? ''}`),
      }
  if (props.readOnly) return [leave]
  if (isMaster)
    return [
      leave,
      isModal
        ? { title: 'ADD', press: props.add, kind: 'primary' }
        : { title: 'CREATE', press: props.create, kind: 'primary' },
    ]
  return [
    leave,
    { title: 'DELETE', press: isModal ? props.remove : props.delete, kind: 'danger' },
    isModal
      ? { title: 'SAVE', press: props.edit, kind: 'primary' }
      : { title: 'UPDATE', press: props.update, kind: 'primary' },
  ]
}

const Field = observer(function Field({
  details,
  detail,
  index,
  readOnly,
}: {
  details: ExportTemplate['details']
  detail: Row
  index: number
  readOnly?: boolean
}) {
  // The label keeps the name that the column had when the form opened.
  const [label] = useState(() => `${detail.trdt_display_name as string}`)
  const screen = usePageScreen()
  return (
    <li className={styles.line}>
      <span>{label}</span>
      <KvTextBox
        name={`trdt_display_name_${index}`}
        record={detail}
        field="trdt_display_name"
        label={label}
        mandatory
        readOnly={readOnly}
      />
      <KvToggleButton
        name={`trdt_active_${index}`}
        record={detail}
        field="trdt_active"
        label={`${t('Active')}: ${label}`}
        readOnly={readOnly}
      />
      <button
        type="button"
        className={styles.handle}
        disabled={readOnly}
        aria-label={`${t('Move')}: ${label}`}
        {...sortByDragging(details, index, () => renumber(details, screen))}
      >
        <IconGripVertical size={18} stroke={1.6} aria-hidden />
      </button>
    </li>
  )
})

function renumber(details: ExportTemplate['details'], screen?: Screen) {
  for (const [index, detail] of details.entries()) {
    noteEdit(screen, detail, 'trdt_field_sort')
    detail.trdt_field_sort = index + 1
  }
}
