import { AppError } from '../../core/appError.ts'
import type { Row } from '../../core/call.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { neededRecords, pick } from './standard/neededRecords.ts'
import { settings } from './standard/settings.ts'

/** A company that has long lacked a setting goes on without it, but none is lost from now on. */
const documentSettings = pick(settings.GlobalSetting, 'glob_grp_id', 'glob_no', 'glob_parent')

/** Keeps the records that the system itself needs, and what it finds them by. */
export const neededRules: Readonly<Record<string, SavingRule>> = Object.fromEntries(
  Object.entries({ ...neededRecords, GlobalSetting: documentSettings }).map(([entity, needed]) => [
    entity,
    keep(needed),
  ]),
)

function keep(needed: readonly Row[]): SavingRule {
  const isSame = (one: Row, record?: Row) => Object.entries(one).every(([field, value]) => record?.[field] === value)
  return {
    follow(_call, after, before) {
      if (needed.some((one) => isSame(one, before) && !isSame(one, after)))
        throw new AppError(
          409,
          'needed',
          "The system itself uses this record. It can't be deleted, nor its code changed.",
        )
    },
  }
}
