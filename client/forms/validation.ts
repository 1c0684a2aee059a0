import { observable } from 'mobx'
import type { ErrorReply } from '../../common/actions/replies.ts'
import type { Fault } from '../../common/rules/checkFigure.ts'
import { describeRefusal, isVague } from '../core/describeRefusal.ts'
import { type NoticeType, notyHelper } from '../core/notices.ts'
import { t } from '../core/translations.ts'
import { checkText, isBlank, type TextRule } from './checkText.ts'
import { completeTyped, type DateKind, readStored, readTyped } from './dateValue.ts'
import { refuseTyped } from './typedTexts.ts'

type Row = Record<string, unknown>

/** What a record must fulfil before it is sent. */
export interface ValidationRules {
  /** Fields that must not be blank. */
  require: string[]
  /** Fields that must hold numbers. */
  number: string[]
  /** Fields whose text must fit a `validation_type`; empty ones pass. */
  format: { name: string; type: string; options?: TextRule }[]
  /** Fields that must hold a date or a time, each perhaps not before that of another field; empty ones pass. */
  dates?: { name: string; notBefore?: string }[]
  options?: {
    /** The `number` fields must not be negative. */
    onlyPosNumber?: boolean
  }
}

export const noRules = (): ValidationRules => ({ require: [], number: [], format: [] })

export interface Failure {
  field: string
  /** What the notice says after the field's name. */
  notice: Fault
  /** The sentence under the field. */
  hint: Fault
}

interface FailedRecord {
  record: Row
  /** The field to lead to. */
  field: string
  /** Text for a field that is still wrong, translated. */
  findHint: (field: string) => string | undefined
}

/**
 * The record that last failed its check or was refused. Forms show it: they open the field's panel, focus it and mark
 * what is still wrong.
 */
export const failed = observable.box<FailedRecord | undefined>(undefined, { deep: false })

/** True when the record fulfils the rules; else a notice tells the first failure. The record stays as it is. */
export function check(record: Row, rules: ValidationRules): boolean {
  const failure = mark(record, rules)
  if (failure) tellFailure(failure.notice, t(failure.field))
  return !failure
}

/** A fault in the reader's language. */
export const describeFault = (fault: Fault): string => (typeof fault === 'string' ? t(fault) : t(fault.text, fault))

/** Tells what is wrong with a field. `label` is what the screen calls it, translated. */
export function tellFailure(notice: Fault, label: string): void {
  const told = describeFault(notice)
  const isNamed = !isVague(typeof notice === 'string' ? notice : notice.text)
  const text = isNamed ? told : t('{{fields}}: {{text}}', { fields: label, text: told })
  // Thai and Chinese ask for a missing value with its name inside the sentence.
  const isMissing = notice === 'cannot be blank!'
  notyHelper.notify(isMissing ? t('{{field}}: cannot be blank!', { field: label }) : text, 'error', { modal: false })
}

/** Answers the first failure of a record; its form marks what is wrong, without a notice. */
export function mark(record: Row, rules: ValidationRules): Failure | undefined {
  const typed = refuseTyped(record)
  const failure = typed ? { field: typed.field, notice: typed.fault, hint: typed.fault } : findFailure(record, rules)
  const findHint = (field: string) => {
    const wrong = findFailure(record, rules, field)
    return wrong && describeFault(wrong.hint)
  }
  failed.set(failure && { record, field: failure.field, findHint })
  return failure
}

/**
 * Marks the fields that the service refused together, until one of them changes. `names`: what the record calls those
 * that the service knows by another name.
 */
export function markRefused(
  record: Row,
  refusal: Partial<ErrorReply>,
  names: Readonly<Record<string, string>> = {},
): void {
  const fields = (refusal.fields ?? []).map((path) => {
    const name = path.slice(path.lastIndexOf('.') + 1)
    return names[name] ?? name
  })
  const [field] = fields
  if (!field) return
  const sent = fields.map((name) => record[name])
  const hint = describeRefusal(refusal, t, true)
  failed.set({
    record,
    field,
    findHint: (name) =>
      fields.includes(name) && fields.every((one, at) => record[one] === sent[at]) ? hint : undefined,
  })
}

/**
 * Tells why a record can't be taken as it is, and leads to the field that has to change, or to the first of those that
 * can. `text` is translated, and stands in the notice alone.
 */
export function refuse(
  record: Row,
  fields: string | string[],
  text: string,
  type: Extract<NoticeType, 'warning' | 'error'> = 'warning',
): void {
  notyHelper.notify(text, type)
  markRefused(record, { fields: [fields].flat() })
}

/** What is still wrong in a field of the record that last failed its check or was refused, translated. */
export function hintOf(record: Row, field: string): string | undefined {
  const failure = failed.get()
  return failure?.record === record ? failure.findHint(field) : undefined
}

/** Checks records in turn up to the first that fails. False for an empty list: nothing was entered. */
export const checks = (records: readonly Row[], rules: ValidationRules): boolean =>
  records.length > 0 && records.every((record) => check(record, rules))

/**
 * The first failure of a record: blank fields, then numbers, formats and dates, each in the order of the rules. With `only`
 * that of one field.
 */
export function findFailure(
  record: Row,
  { require, number, format, dates = [], options }: ValidationRules,
  only?: string,
): Failure | undefined {
  const isConcerned = (field: string) => only === undefined || only === field
  const blank = require.find((field) => isConcerned(field) && isBlank(record[field]))
  if (blank) return { field: blank, notice: 'cannot be blank!', hint: 'Data can not be blank.' }
  for (const field of number) {
    const failure = isConcerned(field) && checkNumber(field, record[field], options?.onlyPosNumber)
    if (failure) return failure
  }
  for (const { name, type, options: rule } of format) {
    const failure = isConcerned(name) && checkFormat(name, record, { ...rule, validation_type: type })
    if (failure) return failure
  }
  for (const { name, notBefore } of dates) {
    const hint = isConcerned(name) && checkDate(record[name], notBefore && record[notBefore])
    if (hint) return { field: name, notice: hint, hint }
  }
  return undefined
}

function checkNumber(field: string, value: unknown, onlyPositive?: boolean): Failure | undefined {
  if (isBlank(value)) return undefined
  if (Number.isNaN(Number(value)))
    return { field, notice: 'must be only number!', hint: 'Please input data only number.' }
  if (onlyPositive && Number(value) < 0)
    return { field, notice: 'must be only positive number!', hint: 'must be only positive number!' }
  return undefined
}

function checkFormat(field: string, record: Row, rule: TextRule): Failure | undefined {
  const hint = checkText(record[field], rule, record)
  return hint === undefined ? undefined : { field, notice: (typeof hint === 'string' && notices[hint]) || hint, hint }
}

/** What a notice says after the field's name, where the sentence under the field won't do. */
const notices: Readonly<Record<string, string>> = {
  'Please input data is email format.': 'must be only email!',
  'Please input data only number.': 'must be only number!',
}

/** Translation key of what is wrong with a stored date, or a time, that may not lie before `start`. */
export function checkDate(value: unknown, start?: unknown, kind?: DateKind): string | undefined {
  if (isBlank(value)) return undefined
  const [wall, earliest] = [readStored(value, 'dateTime'), readStored(start, 'dateTime')]
  if (!wall && /^\d\d(年|\/\d\d\/\d\d$)/.test(value as string)) return 'Please enter all four digits of the year.'
  // Of a day that exists only the year is missing; 2024 has them all.
  if (!wall && (kind === 'time' || /^[\d:]*:[\d:]*$/.test(value as string))) return 'Invalid time'
  if (!wall) return readTyped(completeTyped(`${value as string}/24`, 'date')) ? 'Please add the year.' : 'Invalid date'
  return earliest && wall < earliest ? 'The end can not lie before the start.' : undefined
}
