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
  return optText
    ? optText
        .map((field) => show(row[field]))
        .filter(Boolean)
        .join(' : ')
    : show(row.text)
}

/** True when the option's text or a value of its row holds the typed text, in any case. */
export function hasText({ row, text }: SelectOption, typed: string): boolean {
  const wanted = typed.toLowerCase()
  return [text, ...Object.values(row)].some((value) => show(value).toLowerCase().includes(wanted))
}

const show = (value: unknown): string => (typeof value === 'string' || typeof value === 'number' ? String(value) : '')
