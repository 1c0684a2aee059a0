type Row = Record<string, unknown>

/**
 * A record as it is sent: several choices joined by commas, without the bytes of pictures and the texts of keys. The
 * record itself stays.
 */
export const toRequest = (record: Row): Row =>
  Object.fromEntries(
    Object.entries(record)
      .filter(([field, value]) => !isBytes(value) && !field.startsWith('_display_'))
      .map(([field, value]) => [field, Array.isArray(value) ? value.join(',') : value]),
  )

/** Pictures come as a record that holds their bytes. */
const isBytes = (value: unknown) =>
  typeof value === 'object' && value !== null && Array.isArray((value as { data?: unknown }).data)
