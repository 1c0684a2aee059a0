import type { ColumnDefinition, ControlType, FieldOptions } from './definitions.ts'

/** What a field is made from: as screens write it by hand, or as the service sends it. */
export interface ColumnSource {
  id: string
  /** Translation key of the label; the id when absent. */
  title?: string
  /** Kind of field; "number", "decimal", "optionalNumber" (stays empty) and "datetime" too. "text" when absent. */
  type?: string
  /** A record, or its JSON text. */
  options?: FieldOptions | string | null
  mandatory?: boolean
  readonly?: boolean
}

/** Builds a field: options read and completed, kinds of the service turned into kinds of control. */
export function defineColumn({
  id,
  title = id,
  type = 'text',
  options,
  mandatory,
  readonly,
}: ColumnSource): ColumnDefinition {
  const settled = completions[type]?.(readOptions(options)) ?? {
    type: type as ControlType,
    options: readOptions(options),
  }
  return {
    id,
    title,
    ...settled,
    ...(mandatory !== undefined && { mandatory }),
    ...(readonly !== undefined && { readonly }),
  }
}

/** Options record of a field. Fails when the text is no JSON. */
export function readOptions(options: FieldOptions | string | null | undefined): FieldOptions {
  const read: unknown = typeof options === 'string' && options ? JSON.parse(options) : options
  return typeof read === 'object' && read !== null ? (read as FieldOptions) : {}
}

const isEmpty = (options: FieldOptions) => Object.keys(options).length === 0

const asNumber = (options: FieldOptions) => ({
  type: 'text' as const,
  options: { validation_type: 'number', ...options },
})

/** Kinds whose options or control differ from what the service says. */
const completions: Record<string, (options: FieldOptions) => { type: ControlType; options: FieldOptions }> = {
  number: asNumber,
  decimal: asNumber,
  optionalNumber: (options) => asNumber({ mayBeEmpty: true, ...options }),
  textarea: (options) => ({ type: 'textarea', options: isEmpty(options) ? { rows: 3 } : options }),
  date: (options) => ({ type: 'date', options: isEmpty(options) ? { dfFormat: 'DD/MM/YYYY' } : options }),
  datetime: (options) => ({ type: 'date', options: isEmpty(options) ? { dfFormat: 'DD/MM/YYYY HH:mm' } : options }),
  time: (options) => ({ type: 'time', options: isEmpty(options) ? { dfFormat: 'HH:mm' } : options }),
  select: (options) => ({
    type: 'select',
    options: typeof options.data === 'string' ? { ...options, data: JSON.parse(options.data) } : options,
  }),
}
