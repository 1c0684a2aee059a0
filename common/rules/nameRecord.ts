/** The text that names a record in lists, e.g. "E001 : Aminah Rahman": its filled fields, a person's names as one. */
export const nameRecord = (row: Readonly<Record<string, unknown>>, fields: readonly string[]): string =>
  fields
    .map((field) => ({ field, text: ['string', 'number'].includes(typeof row[field]) ? String(row[field]) : '' }))
    .filter(({ text }) => text)
    .map(({ field, text }, at, all) => {
      const isOneName = field.endsWith('lastname') && all[at - 1]?.field.endsWith('firstname')
      return at ? `${isOneName ? ' ' : ' : '}${text}` : text
    })
    .join('')
