import {
  IconBan,
  IconDeviceFloppy,
  IconHelp,
  IconHome,
  IconListDetails,
  IconShield,
  IconStar,
  IconUser,
} from '@tabler/icons-react'
import { observable } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { KvButton } from '../../components/controls/KvButton.tsx'
import { KvTabGroup, type KvTabHead } from '../../components/controls/KvTabGroup.tsx'
import { EntryPanel } from '../../components/entry/EntryPanel.tsx'
import { KvMobileView } from '../../components/grid/KvMobileView.tsx'
import { KvSearchBox } from '../../components/KvSearchBox.tsx'
import { notyHelper } from '../../core/notices.ts'
import type { ColumnDefinition, TabDefinition } from '../../forms/definitions.ts'
import type SampleCtrl from '../../screens/sample/SampleCtrl.ts'
import { LeaveSample } from './LeaveSample.tsx'
import { openDialog } from './SampleDialog.tsx'
import type { SampleGroup } from './sample.ts'
import styles from './samples.module.css'

const text = (id: string, title: string): ColumnDefinition => ({ id, title, type: 'text', options: {} })

const facts: readonly TabDefinition[] = [
  { id: 'general', title: 'General', active: true, colDefs: [text('dbtr_code', 'CODE'), text('dbtr_name1', 'NAME')] },
  { id: 'contact', title: 'Contact', active: false, colDefs: [text('dbtr_off_tel', 'TELEPHONE')] },
]

/** A record to read, and a small form to fill in. */
const FormSample = observer(({ screen }: { screen: SampleCtrl }) => (
  <div className={styles.form}>
    {screen.company.debtor && <KvMobileView pageTitle="DEBTOR" panelDefs={facts} rowData={screen.company.debtor} />}
    <h2>FORM'S LEGEND</h2>
    <KvSearchBox
      title="BUTTON"
      columns={[
        text('label', 'LABEL'),
        { id: 'date', title: 'DATE', type: 'date', options: { dfFormat: 'DD/MM/YYYY' } },
      ]}
      search={(values) => notyHelper.notify(JSON.stringify(values), 'info')}
    />
  </div>
))

const modes = ['default', 'primary', 'success', 'info', 'warning', 'danger'] as const

const ButtonSample = () => (
  <>
    {[false, true].map((disabled) => (
      <p key={String(disabled)} className={styles.line}>
        {modes.map((mode) => (
          <KvButton
            key={mode}
            mode={mode}
            disabled={disabled}
            title={`${mode.toUpperCase()}${disabled ? ' DISABLED' : ''} BUTTON`}
          />
        ))}
      </p>
    ))}
    <p className={styles.line}>
      <KvButton title="SAVING..." mode="primary" loading />
      <KvButton title="WITH AN ICON ON PHONES" mobileIcon={IconDeviceFloppy} />
    </p>
    <KvButton title="FULL WIDTH" size="full" />
  </>
)

const dialogs = [
  ['modalDefault', 'DEFAULT MODAL', 'modal', 'primary'],
  ['modalPrimary', 'PRIMARY MODAL', 'modal', 'primary'],
  ['modalSuccess', 'SUCCESS MODAL', 'success', 'success'],
  ['modalInfo', 'INFO MODAL', 'info', 'info'],
  ['modalWarning', 'WARNING MODAL', 'warning', 'warning'],
  ['modalDanger', 'DANGER MODAL', 'danger', 'danger'],
] as const

const ModalSample = () => (
  <p className={styles.line}>
    {dialogs.map(([id, title, type, mode]) => (
      <KvButton key={id} mode={mode} title={title} press={() => openDialog(id, type, title)} />
    ))}
  </p>
)

const tabs: readonly KvTabHead[] = [
  { title: 'Home', icon: IconHome, selected: true, content: 'Home Content' },
  { title: 'Profile', icon: IconUser, content: 'Profile Content' },
  { title: 'Disabled', icon: IconBan, disabled: true },
  {
    title: 'Dropdown',
    icon: IconListDetails,
    children: [
      { title: 'Action', icon: IconHelp, content: 'Dropdown - Action Content' },
      { title: 'line', divider: true },
      { title: 'Another action', icon: IconStar, content: 'Dropdown - Another action Content' },
    ],
  },
  {
    title: 'Test',
    icon: IconHelp,
    children: [
      { title: 'Dropdown11', icon: IconShield, content: 'Test - Dropdown11 Content' },
      { title: 'line', divider: true },
      { title: 'Dropdown22', disabled: true },
    ],
  },
]

const panels: readonly TabDefinition[] = [
  {
    id: 'pGeneral',
    title: 'General',
    active: true,
    colDefs: [
      text('panel_no', 'No'),
      text('panel_name', 'Name'),
      text('panel_address', 'Address'),
      text('panel_tel', 'Tel'),
    ],
  },
  {
    id: 'pDefinition',
    title: 'Definition',
    active: false,
    colDefs: [1, 2, 3, 4].map((at) => text(`panel_defind${at}`, `Defind${at}`)),
  },
]

function PanelSample() {
  const [record] = useState(() => observable<Record<string, unknown>>({}))
  const [open, setOpen] = useState<string | undefined>('pGeneral')
  const drawn = panels.map((tab) => (
    <EntryPanel
      key={tab.id}
      tab={tab}
      record={record}
      cpChains={[]}
      readOnly={false}
      isOpen={tab.id === open}
      toggle={() => setOpen(tab.id === open ? undefined : tab.id)}
    />
  ))
  return (
    <div className={styles.panels}>
      {drawn}
      <LeaveSample />
    </div>
  )
}

const heads = tabs.map((head) => observable({ selected: false, ...head }, {}, { deep: false }))

/** Chooses a tab as a screen does. */
function showHome() {
  for (const head of heads) head.selected = head.title === 'Home'
}

const TabSample = () => (
  <>
    <KvTabGroup id="sampleTabs" tabs={heads} />
    <KvButton title="BACK TO HOME" press={showHome} />
  </>
)

export const formSamples: SampleGroup = {
  Form: { title: 'Form', component: 'KvMobileView, KvSearchBox', Content: FormSample },
  Button: { title: 'Button', component: 'KvButton', Content: ButtonSample },
  Modal: { title: 'Modal', component: 'KvModal', Content: ModalSample },
  Tab: { title: 'Tab', component: 'KvTabGroup', Content: TabSample },
  Panel: { title: 'Panel', component: 'EntryPanel, DayOff', Content: PanelSample },
}
