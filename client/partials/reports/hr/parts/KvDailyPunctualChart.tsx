/*
 * Draws attendance as horizontal bars under a row of hours. The groups, hours and minutes are
 * worked out by punctualBars; here minutes become pixels, as React writes plain numbers in these
 * styles as px.
 */
import { observer } from 'mobx-react-lite'
import type { EmployeeAttendance } from '../../../../../common/actions/hranalytics/reportRows.ts'
import { loadParts } from '../../../../core/translations.ts'
import { punctualBars } from '../../../../screens/hranalytics/punctualBars.ts'
import type { Grouping } from '../../../../screens/hranalytics/punctualTable.ts'
import styles from './parts.module.css'

// Starts loading the translations on import, without waiting for them.
void loadParts('HrAnalytics')

interface Props {
  timesheets: readonly EmployeeAttendance[]
  groupBy?: Grouping | null
}

/** A bar from each check-in to its check-out, one pixel a minute, by date or by employee. */
export const KvDailyPunctualChart = observer(function KvDailyPunctualChart({ timesheets, groupBy }: Props) {
  // An unset grouping counts as by date.
  const { hours, groups } = punctualBars(timesheets, groupBy !== 'Employee')
  // The 60 pixels per hour must match the one pixel per minute of the bars: 11 hours are 660 wide,
  // and a startMins of 55 lies just before the second hour.
  return (
    <div className={styles.sideways} tabIndex={0}>
      {groups.map(([title, bars], group) => (
        <section key={group} className={styles.bars} style={{ width: hours.length * 60 }}>
          <h2>{title}</h2>
          <div aria-hidden>
            {hours.map((hour, place) => (
              <span key={place}>{hour}</span>
            ))}
          </div>
          <ul>
            {bars.map(({ title: text, eventType, startMins, checkMins }, place) => (
              <li key={place} data-event={eventType} style={{ marginLeft: startMins, width: checkMins }} title={text}>
                {text}
              </li>
            ))}
          </ul>
        </section>
      ))}
    </div>
  )
})
