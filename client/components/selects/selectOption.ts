import { nameRecord } from '../../../common/rules/nameRecord.ts'
import { decodeHtmlEntity } from '../../forms/htmlEntities.ts'

type Row = Record<string, unknown>

/** One choice of a select list. */
export interface SelectOption {
  /** Value that the field takes, its type kept. */
  id: unknown
  text: string
  /** Row that it was made from. */
  row: Row
}

/** Which fields of a row make an option. */
export interface OptionFields {
  /** Field that holds the id; `id` when absent. */
  optId?: string
  /** Fields joined by " : ", or a text in which {{field}} stands for a field; `text` when absent. */
  optText?: string | readonly string[]
}

/** Makes an option of a row. */
export function toOption(row: Row, { optId, optText }: OptionFields): SelectOption {
  return { id: (optId && row[optId]) || (row.id ?? null), text: decodeHtmlEntity(textOf(row, optText)), row }
}

function textOf(row: Row, optText: OptionFields['optText']): string {
  if (typeof optText === 'string') return optText.replace(/\{\{(\w+)\}\}/g, (_, field: string) => show(row[field]))
  return optText ? nameRecord(row, optText) : show(row.text)
}

/** True when the option's text or a value of its row holds the typed text, in any case. */
export function hasText({ row, text }: SelectOption, typed: string): boolean {
  const wanted = typed.toLowerCase()
  return [text, ...Object.values(row)].some((value) => show(value).toLowerCase().includes(wanted))
}

/** The options with those first that fit a typed text best; otherwise they keep their order. */
export const sortByFit = (options: readonly SelectOption[], typed: string): SelectOption[] =>
  options.toSorted((one, other) => fitOf(other, typed) - fitOf(one, typed))

/** The option that a typed text leaves no doubt about: the only one, or the one with that code, else with that name. */
export function findMeant(options: readonly SelectOption[], typed: string): SelectOption | undefined {
  const [best, next] = sortByFit(options, typed)
  if (!best || !next) return best
  return fitOf(best, typed) > Math.max(fitOf(next, typed), fits.start) ? best : undefined
}

const fits = { code: 3, name: 2, start: 1, part: 0 }

function fitOf({ row, text }: SelectOption, typed: string): number {
  const wanted = typed.trim().toLowerCase()
  const isCode = ([field, value]: [string, unknown]) => field.endsWith('code') && show(value).toLowerCase() === wanted
  if (Object.entries(row).some(isCode)) return fits.code
  const parts = text.toLowerCase().split(/ [:-] /)
  if (parts.includes(wanted)) return fits.name
  return parts.some((part) => part.startsWith(wanted)) ? fits.start : fits.part
}

const show = (value: unknown): string => (typeof value === 'string' || typeof value === 'number' ? String(value) : '')
