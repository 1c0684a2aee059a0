/** The text that names a record in lists, e.g. "E001 : Aminah Rahman": its filled fields, a person's names as one. */
export const nameRecord = (row: Readonly<Record<string, unknown>>, fields: readonly string[]): string =>
  namesOf(row, fields).join(' : ')

/** The parts of that text. */
export function namesOf(row: Readonly<Record<string, unknown>>, fields: readonly string[]): string[] {
  const names: string[] = []
  let last = ''
  for (const field of fields) {
    const text = ['string', 'number'].includes(typeof row[field]) ? String(row[field]) : ''
    if (!text) continue
    if (field.endsWith('lastname') && last.endsWith('firstname')) names.push(`${names.pop()} ${text}`)
    else names.push(text)
    last = field
  }
  return names
}
