import { t } from '../core/translations.ts'

/** Attributes that a field's options may set on its input, by the option's name in small letters. */
const names: Readonly<Record<string, string>> = Object.fromEntries(
  [
    'placeholder',
    'maxLength',
    'minLength',
    'min',
    'max',
    'step',
    'rows',
    'title',
    'autoComplete',
    'inputMode',
    'spellCheck',
  ].map((name) => [name.toLowerCase(), name]),
)

/** The options of a field that are attributes of its input. Options come from the service, so only known ones pass. */
export const inputAttributes = (options: object = {}): Record<string, string | number> =>
  Object.fromEntries(
    Object.entries(options).flatMap(([option, value]): [string, string | number][] => {
      const name = names[option.toLowerCase()]
      if (name === 'placeholder' && typeof value === 'string') return [[name, t(value)]]
      return name && (typeof value === 'string' || typeof value === 'number') ? [[name, value]] : []
    }),
  )
