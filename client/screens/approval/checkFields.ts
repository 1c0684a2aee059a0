/*
 * Looks first for empty mandatory fields, then for dates and times that can't be read, and tells
 * of a single field at a time.
 */
import type { Row } from '../../core/resource.ts'
import { t } from '../../core/translations.ts'
import { kindOfFormat, readStored } from '../../forms/dateValue.ts'
import type { ColumnDefinition } from '../../forms/definitions.ts'
import { mark, markRefused, noRules, tellFailure } from '../../forms/validation.ts'

/** True when mandatory fields are filled and dates can be read; else a notice names the field by its label. */
export function checkFields(record: Row, fields: readonly ColumnDefinition[]): boolean {
  const require = fields.filter(({ mandatory }) => mandatory).map(({ id }) => id)
  const failure = mark(record, { ...noRules(), require })
  const isUnreadable = ({ id, options: { dfFormat } }: ColumnDefinition) =>
    dfFormat && record[id] && !readStored(record[id], kindOfFormat(dfFormat as string))
  // A missing value goes before an unreadable one: dates are read only if `mark` found nothing. An
  // empty date that isn't mandatory passes.
  const wrong = fields.find(failure ? ({ id }) => id === failure.field : isUnreadable)
  if (!wrong) return true
  const unreadable = kindOfFormat(wrong.options.dfFormat as string) === 'time' ? 'Invalid time' : 'Invalid date'
  // `mark` knows nothing of formats, so an unreadable value has to be marked separately.
  if (!failure) markRefused(record, { error_description: unreadable, fields: [wrong.id] })
  tellFailure(failure?.notice ?? unreadable, t(wrong.title))
  return false
}
