import { t } from '../../core/translations.ts'
import { isBlank } from '../../forms/checkText.ts'
import { refuse } from '../../forms/validation.ts'
import MasterEntryCtrl from './MasterEntryCtrl.ts'

/** Days that a leave scheme grants within a range of days of service: the range must be one. */
export default class ExtLeavePatternAdjustmentEntryCtrl extends MasterEntryCtrl {
  protected override isValid(record: Record<string, unknown>): boolean {
    if (!super.isValid(record)) return false
    const fault = findRangeFault(record.lspt_adj_day_from, record.lspt_adj_day_to)
    if (fault) refuse(record, isBlank(record.lspt_adj_day_from) ? 'lspt_adj_day_from' : 'lspt_adj_day_to', t(fault))
    return !fault
  }
}

/** Translation key of what is wrong with a range of days. No end, or a stored 0, is open; day 0 is a beginning. */
export function findRangeFault(from: unknown, to: unknown): string | undefined {
  if (isBlank(to) || to === 0) return undefined
  if (isBlank(from)) return 'Invalid data'
  return Number(from) >= Number(to) ? 'Days From cannot greater than or equal Days to' : undefined
}
