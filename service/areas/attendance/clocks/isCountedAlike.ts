import { sheetHours } from '../../../../common/rules/sheetHours.ts'
import { pairs } from '../../../../common/rules/sheetPairs.ts'
import type { DayPlan } from '../../../../common/rules/timedShifts.ts'
import type { Sheet } from './sheetRecords.ts'

/** Whether a sheet has the hours that its plan gives now. */
export function isCountedAlike(sheet: Sheet, plan: DayPlan | undefined, zone: string): boolean {
  const hours = sheetHours(sheet, plan, zone)
  return pairs.every(({ raw, rounded }) => [raw, rounded].every((field) => hours[field] === Number(sheet[field])))
}
