type Row = Record<string, unknown>

/** A record as it is sent: several choices joined by commas, the bytes of pictures left out. The record itself stays. */
export const toRequest = (record: Row): Row =>
  Object.fromEntries(
    Object.entries(record)
      .filter(([, value]) => !isBytes(value))
      .map(([field, value]) => [field, Array.isArray(value) ? value.join(',') : value]),
  )

/** Pictures come as a record that holds their bytes. */
const isBytes = (value: unknown) => typeof value === 'object' && value !== null && Array.isArray((value as { data?: unknown }).data)
