/*
 * Draws the punctuality table with a menu that shows or hides its periods and a copy menu.
 * Timesheets become grouped rows, and these with the period filter become the table. The filter is
 * read from the device first, and nothing is drawn until that has ended, so no choice can be made
 * before the stored one is known.
 */
import { observer } from 'mobx-react-lite'
import { useEffect, useMemo, useState } from 'react'
import type { EmployeeAttendance } from '../../../../../common/actions/hranalytics/reportRows.ts'
import { CopyMenu } from '../../../../components/grid/CopyMenu.tsx'
import { ChoiceMenu } from '../../../../components/grid/ToolBar.tsx'
import { localDBService } from '../../../../core/localDBService.ts'
import { buildPunctualRows, type PunctualFilter } from '../../../../screens/hranalytics/punctualRows.ts'
import {
  defaultFilter,
  type Grouping,
  periodGroups,
  punctualTable,
  type TableFilter,
} from '../../../../screens/hranalytics/punctualTable.ts'
import styles from './parts.module.css'
import { ReportTableView } from './ReportTableView.tsx'

interface Props {
  timesheets: readonly EmployeeAttendance[]
  groupBy?: Grouping | null
  filterBy?: PunctualFilter | null
}

/** Each plan day in its six periods, with totals. The device keeps which periods are shown. */
export const KvDailyPunctualTable = observer(function KvDailyPunctualTable({ timesheets, filterBy, ...props }: Props) {
  const groupBy = props.groupBy || 'Date'
  const [tableFilter, setTableFilter] = useState<TableFilter>()
  // Stored flags override the defaults, and flags missing from the store keep them. A failed read
  // gives null, which spreads to nothing, so the defaults remain.
  useEffect(() => {
    const reading = localDBService.getDailyPunctualFilter<TableFilter>().catch(() => null)
    void reading.then((stored) => setTableFilter({ ...defaultFilter, ...stored }))
  }, [])
  // Showing or hiding a period does not build the rows again. The hook must stay above the early
  // return, as React needs the same hooks in each render.
  const groups = useMemo(() => buildPunctualRows(timesheets, filterBy), [timesheets, filterBy])
  if (!tableFilter) return null

  const entries = periodGroups.map(({ flag, entry }, period) => {
    // Flags are kept per grouping, so a period hidden by date may still show by employee. The
    // section titles sit at places 0 and 3, which relies on the order of periodGroups.
    const id = `show${flag}By${groupBy}` as const
    const section = ({ 0: 'Regular Shift', 3: 'Double Shift' } as Record<number, string>)[period]
    return { id, display: entry, value: tableFilter[id] === true, section }
  })
  // Takes the value before the press and stores its opposite. The state changes first, so a failed
  // write still leaves the choice in force while the table is mounted.
  const toggle = (id: string, value: boolean) => {
    const changed = { ...tableFilter, [id]: !value }
    setTableFilter(changed)
    localDBService.setDailyPunctualFilter(changed).catch(() => undefined)
  }
  const targetTable = `daily-punctual-by-${groupBy.toLowerCase()}`
  // The paper version is built only when asked for, with the same rows and filter.
  return (
    <>
      <div className={styles.tools}>
        <ChoiceMenu items={entries} choose={({ id, value }) => toggle(id, value)} />
        <CopyMenu text="Daily Punctual report" id={targetTable} />
      </div>
      <ReportTableView
        id={targetTable}
        table={punctualTable(groups, groupBy, tableFilter)}
        paper={() => punctualTable(groups, groupBy, tableFilter, true)}
      />
    </>
  )
})
