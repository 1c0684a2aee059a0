/*
 * Turns timesheets and grouping into the punctuality listing and draws it as a report table.
 */
import { observer } from 'mobx-react-lite'
import { type PunctualityListing, punctualityListing } from '../../../../screens/hranalytics/punctualityListing.ts'
import { ReportTableView } from './ReportTableView.tsx'

/**
 * Timesheets may be missing here, which marks the table as not yet asked for; punctualityListing
 * itself then gets an empty array.
 */
type Props = Omit<PunctualityListing, 'timesheets'> & Partial<Pick<PunctualityListing, 'timesheets'>>

/** Plan days beside their clocks, by date or by employee. */
export const KvDailyPunctualListing = observer(({ timesheets, ...listing }: Props) => (
  <ReportTableView
    id="dailyPunctualityListing"
    table={punctualityListing({ ...listing, timesheets: timesheets ?? [] })}
    isUnasked={!timesheets}
  />
))
