import { runInAction } from 'mobx'
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { t } from '../../core/translations.ts'
import { isBlank } from '../../forms/checkText.ts'
import type { ColumnDefinition, ControlType, TabDefinition } from '../../forms/definitions.ts'
import type { Chain } from '../../forms/initEntryService.ts'
import { KvField } from '../controls/KvField.tsx'
import { isEmptiedWithRoot, waitsForRoot } from '../selects/chains.ts'
import { countPlaces } from './countPlaces.ts'
import { FoldingPanel } from './FoldingPanel.tsx'

type Row = Record<string, unknown>

interface Props {
  tab: TabDefinition
  /** Stands behind its title. */
  summary?: ReactNode
  record: Row
  cpChains: readonly Chain[]
  readOnly: boolean
  isOpen: boolean
  toggle: () => void
}

/** One tab of a form: a heading that opens it, and its fields while it is open. */
export const EntryPanel = ({ tab, summary, record, cpChains, readOnly, isOpen, toggle }: Props) => (
  <FoldingPanel
    title={t(tab.title)}
    summary={summary}
    isOpen={isOpen}
    toggle={toggle}
    fieldCount={countPlaces(tab.colDefs.map(({ type }) => tallFields[type] ?? 1))}
  >
    {tab.colDefs.map((column) => (
      <EntryField key={column.id} column={column} record={record} cpChains={cpChains} readOnly={readOnly} />
    ))}
  </FoldingPanel>
)

/** Lines that tall fields take, as their style has it. */
const tallFields: Partial<Record<ControlType, number>> = { textarea: 2, picture: 3 }

/** A field with what the last failed check found wrong in it, as long as it is wrong. */
const EntryField = observer(function EntryField({
  column,
  record,
  cpChains,
  readOnly,
}: Pick<Props, 'record' | 'cpChains' | 'readOnly'> & { column: ColumnDefinition }) {
  return (
    <KvField
      column={column}
      record={record}
      readOnly={readOnly || isWaiting(column.id, record, cpChains)}
      changed={(value) => isBlank(value) && clearTargets(column.id, record, cpChains)}
    />
  )
})

/** True for an empty select while the field that it depends on is empty too. */
const isWaiting = (field: string, record: Row, chains: readonly Chain[]): boolean =>
  chains.some(
    ({ root, target }) =>
      target.some((one) => one.target === field && waitsForRoot(one)) &&
      isBlank(record[root]) &&
      isBlank(record[field]),
  )

/** Empties what depends on a field that was emptied. */
function clearTargets(field: string, record: Row, chains: readonly Chain[]) {
  const targets = chains.filter(({ root }) => root === field).flatMap(({ target }) => target)
  runInAction(() => {
    for (const one of targets) if (isEmptiedWithRoot(one)) record[one.target] = null
  })
}
