import { timeSheet } from '../../../../common/dictionary/people/timeSheet.ts'
import type { Call, Row } from '../../../core/call.ts'
import { change } from '../../../entities/save.ts'
import type { Decision } from './sheetRecords.ts'

/** Approves or denies a locked sheet with the rounded hours that are paid. It stays so until a clock changes it. */
export async function settleSheet(call: Call, timeId: number, decision: Decision, roundedHours: Row): Promise<void> {
  await change(call, timeSheet, { time_id: timeId }, { ...roundedHours, time_approval_status: decision })
}
