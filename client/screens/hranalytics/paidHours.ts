import type { TimeSheet } from '../../../common/actions/hranalytics/reportRows.ts'
import { addHours } from '../../../common/rules/roundHours.ts'
import type { Pair, RoundedField } from '../../../common/rules/sheetPairs.ts'
import { t } from '../../core/translations.ts'
import { showHours } from '../../forms/showHours.ts'
import type { ApprovalStatus } from './overtimeFigures.ts'

const denied: ApprovalStatus = 2

/** A day's hours in some of its periods. Denied ones are only named: payroll sums up what stands here. */
export function paidHours(
  sheet: Pick<TimeSheet, 'time_approval_status' | RoundedField>,
  periods: readonly Pair[],
): string {
  const hours = showHours(addHours(periods.map(({ rounded }) => sheet[rounded])))
  return hours && sheet.time_approval_status === denied ? t('Denied') : hours
}
