import type { ErrorReply } from '../../common/actions/replies.ts'

/** Text of a key in the reader's language, its {{places}} filled with the values. */
export type Translate = (key: string, values?: Record<string, unknown>) => string

/**
 * What a refusal says, with its fields called as on the screen: in their place in the text, or before one that doesn't
 * tell what it is about. Told under the field itself (`isHint`), the text doesn't begin with the field.
 */
export function describeRefusal(refusal: Partial<ErrorReply>, translate: Translate, isHint = false): string {
  const { error_description: key = '', fields = [], limit } = refusal
  // A server of an earlier version sends no labels.
  const labels = refusal.labels ?? Object.fromEntries(fields.map((name) => [name, translate(name)]))
  const names = [...new Set(fields.flatMap((name) => labels[name] ?? []))]
  const text = translate(key, { limit, ...labels, fields: names.join(', ') })
  if (/\{\{(?!limit)/.test(key)) {
    const [before, colon] = text.split(/([:：]\s*)/, 2)
    return colon && (!before || (isHint && before === names.join(', '))) ? text.slice((before + colon).length) : text
  }
  const isSaid = (name: string) => text.toLowerCase().includes(name.toLowerCase())
  const unsaid = isHint || !isVague(key) ? [] : names.filter((name) => !isSaid(name))
  return unsaid.length ? translate('{{fields}}: {{text}}', { fields: unsaid.join(', '), text }) : text
}

/** Whether a text fits any field. The others name what they are about: "A quantity can not be 0." */
export const isVague = (key: string): boolean => /^[a-z]/.test(key) || vagueBeginnings.test(key)

const vagueBeginnings =
  /^(At most|Data|Invalid|Loading|Price|Product|This (date|figure|value)|Please (add|choose from|enter|input)|Validation error)\b/
