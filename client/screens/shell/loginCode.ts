export interface LoginCode {
  customer: string
  /** Server address that the code names. */
  address?: string
}

const prefix = 'KestrovaERP://Login/'

/**
 * Reads a login code: fields parted by "/" after the prefix, by ":" without it. Answers nothing for a text of another
 * kind.
 */
export function readLoginCode(text: string): LoginCode | undefined {
  const fields = text.includes(prefix) ? text.replace(prefix, '').split('/') : text.split(':')
  const [, customer, encoded] = fields
  if (customer === undefined || fields.length > 3) return undefined
  return encoded === undefined ? { customer } : { customer, address: decodeAddress(encoded) }
}

/** An empty address stands for a field that holds none. */
function decodeAddress(encoded: string): string {
  try {
    const address = atob(encoded)
    return URL.canParse(address) ? address.replace(/\/+$/, '') : ''
  } catch {
    return ''
  }
}
