import { observer } from 'mobx-react-lite'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { loadParts, t } from '../../core/translations.ts'
import type { TabDefinition } from '../../forms/definitions.ts'
import { type Chain, type EntryMode, keepMode } from '../../forms/initEntryService.ts'
import { KvDataEntryMode } from '../KvDataEntryMode.tsx'
import { KvRejectMessages, type RejectMessage } from '../KvRejectMessages.tsx'
import { Notice } from '../Notice.tsx'
import { PageHeading } from '../PageHeading.tsx'
import { EntryButtons, type EntryOperations } from './EntryButtons.tsx'
import { EntryPanel } from './EntryPanel.tsx'
import styles from './KvDataEntry.module.css'
import { focusFirst, moveOn } from './moveOn.ts'
import { useFailedField } from './useFailedField.ts'

export interface DataEntryProps extends EntryOperations {
  /** Tabs of the form with their fields. */
  tabDefs: readonly TabDefinition[]
  /** Tabs of the quick mode; with some, the user can switch. */
  quickComponents?: readonly TabDefinition[]
  /** Mode that the form opens in. */
  mode?: EntryMode
  /** Selects that depend on other fields. */
  cpChains?: readonly Chain[]
  /** What stands under the tabs, such as a grid with the record's lines. */
  children?: ReactNode
  /** What the user should know of this record before he goes on. */
  notice?: string
  /** Why the record was refused before. */
  rejectMessages?: readonly RejectMessage[]
}

void loadParts('Entry')

/**
 * A record as a form: one panel with fields for each tab, one of them open, and the buttons that its state and the
 * user's right allow.
 */
export const KvDataEntry = observer(function KvDataEntry(props: DataEntryProps) {
  const {
    pageTitle,
    rowData,
    permission,
    isNew,
    quickComponents = [],
    cpChains = [],
    rejectMessages = [],
    children,
  } = props
  const [mode, setMode] = useState(props.mode ?? 'full')
  const tabs = mode === 'quick' && quickComponents.length ? quickComponents : props.tabDefs
  // Which record this is stays in sight in a closed panel, and beneath other windows.
  const named = isNew ? '' : nameRecord(tabs[0], rowData)
  const [openTab, setOpenTab] = useState(() => tabs.find(({ active }) => active)?.id)
  const form = useRef<HTMLFormElement>(null)
  useEffect(() => {
    if (isNew && form.current) focusFirst(form.current)
  }, [isNew])

  // A failed check leads to its field: into full mode, if the quick one lacks it, into its panel, into the field.
  useFailedField([rowData], (field) => {
    const hasField = ({ colDefs }: TabDefinition) => colDefs.some(({ id }) => id === field)
    const tab = tabs.find(hasField) ?? props.tabDefs.find(hasField)
    if (!tabs.some(hasField)) setMode('full')
    if (tab) setOpenTab(tab.id)
  })

  const switchMode = (next: EntryMode) => {
    setMode(next)
    setOpenTab((next === 'quick' ? quickComponents : props.tabDefs).find(({ active }) => active)?.id)
    void keepMode(pageTitle, next)
  }

  return (
    <form
      ref={form}
      className={styles.entry}
      data-modal={props.isModal || undefined}
      noValidate
      onSubmit={(event) => event.preventDefault()}
      onKeyDown={moveOn}
    >
      <PageHeading title={t(pageTitle)} kind={t('Data Entry')} record={named}>
        {quickComponents.length > 0 && (
          <div className={styles.mode}>
            <KvDataEntryMode mode={mode} switchMode={switchMode} />
          </div>
        )}
      </PageHeading>
      {props.notice && <Notice text={props.notice} />}
      {rejectMessages.length > 0 && <KvRejectMessages messages={rejectMessages} />}
      <div className={styles.panels}>
        {tabs.map((tab, index) => (
          <EntryPanel
            key={tab.id}
            tab={tab}
            summary={index === 0 && tab.id !== openTab && named}
            record={rowData}
            cpChains={cpChains}
            readOnly={permission === '1'}
            isOpen={tab.id === openTab}
            toggle={() => setOpenTab(tab.id === openTab ? undefined : tab.id)}
          />
        ))}
      </div>
      {children}
      <EntryButtons {...props} />
    </form>
  )
})

/** The first texts that no such record lacks: its code and its name, or the number that it was given. */
const nameRecord = (tab: TabDefinition | undefined, record: Record<string, unknown>) =>
  (tab?.colDefs ?? [])
    .filter(({ type, mandatory, readonly }) => type === 'text' && (mandatory || readonly))
    .map(({ id }) => record[id])
    .filter((value) => value && typeof value === 'string')
    .slice(0, 2)
    .join(' · ')
