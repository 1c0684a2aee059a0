import { isIP } from 'node:net'

/**
 * What counts as one caller: an IPv4 address whole, of an IPv6 address the first 64 bits, since every home has all that
 * follow. With 48 bits it is the most that a single customer is given.
 */
export function networkOf(address: string, bits: 48 | 64 = 64): string {
  if (isIP(address) !== 6) return address
  // An address can be written in many ways, in a URL only in one.
  const text = new URL(`http://[${address.replace(/%.*$/, '')}]`).hostname.slice(1, -1)
  const [, high, low] = /^::ffff:(\w+):(\w+)$/.exec(text) ?? []
  if (high && low) return [high, low].flatMap(bytesOf).join('.')
  const [before, after] = text.split('::').map((part) => part.split(':').filter(Boolean))
  const zeros = Array<string>(8 - before!.length - (after?.length ?? 0)).fill('0')
  return `${[...before!, ...zeros, ...(after ?? [])].slice(0, bits / 16).join(':')}::/${bits}`
}

/** Two parts of an IPv4 address that IPv6 writes as one. */
const bytesOf = (group: string) => [Number.parseInt(group, 16) >> 8, Number.parseInt(group, 16) & 255]
