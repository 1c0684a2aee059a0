import type { RawClockRow } from '../../../common/actions/hranalytics/reportRows.ts'
import { t } from '../../core/translations.ts'
import { companyTime } from '../../device/companyTime.ts'
import { timeStampFormat } from '../../forms/timeStampFormat.ts'
import { instantOf } from '../attendance/clocks/clockRecord.ts'
import { periodColumns } from '../attendance/schedules/lookUps.ts'
import { groupRows } from '../../forms/groupRows.ts'
import { analyses } from './AnalysisScreen.ts'
import { RawClockScreen } from './RawClockScreen.ts'
import { band, type Column, type Line, lineUnder, type ReportTable } from './reportTable.ts'
import { thisDay } from './searchFields.ts'

/** The user's own clocks, day by day. */
export default class MyTimeClockHistoryCtrl extends RawClockScreen {
  searches = thisDay()
  readonly searchOptions = periodColumns('Date From', 'Date To')

  override async open(): Promise<void> {
    await this.enter({ right: false })
  }

  getClockTimeHistory(): Promise<void> {
    return this.showClocks(async () => ({ empId: [(await analyses.getEmployeeByUserId())['Employee.emp_id']] }))
  }

  /** Each local day with the time from its first clock to its last. */
  get groupByDate(): ReportTable {
    const columns: Column<RawClockRow>[] = [
      { text: t('Raw Time'), width: 90, cell: (row) => ({ text: companyTime.show(instantOf(row)).format('HH:mm') }) },
      { text: t('Clock Type'), width: 170, cell: (row) => ({ text: t(row.clock_type ?? '') }) },
      { text: t('Picture'), width: 70, align: 'center', cell: (row) => this.pictureCell(row) },
    ]
    const days = groupRows(this.clocks ?? [], (row) => companyTime.show(instantOf(row)).format('DD/MM/YYYY'))
    const lines = days.flatMap(([date, rows]): Line[] => {
      const sum = timeStampFormat.momentTimeDiff(instantOf(rows[0]!), instantOf(rows.at(-1)!))
      return [
        band(date, columns.length),
        ...rows.map(lineUnder(columns)),
        { kind: 'sum', cells: () => [{ text: t('Sum') }, { text: sum, span: 2 }] },
      ]
    })
    return { headings: columns, lines }
  }
}
