import { setImmediate } from 'node:timers/promises'
import { LongList } from './LongList.ts'

/** Records that are handled at once; it takes a few milliseconds. */
const portion = 500

/** A long list in portions, between which others are served. */
export async function* portionsOf<Item>(list: readonly Item[]): AsyncGenerator<Item[]> {
  for (let start = 0; start < list.length; start += portion) {
    if (start) await setImmediate()
    yield list.slice(start, start + portion)
  }
}

/** The JSON text of a reply that holds long lists, in parts. */
export async function* writeLong(reply: unknown): AsyncGenerator<Buffer | string> {
  if (reply instanceof LongList) yield* reply.read()
  else if (isLong(reply)) {
    let mark = '['
    for await (const items of portionsOf(reply)) {
      yield mark + JSON.stringify(items).slice(1, -1)
      mark = ','
    }
    yield ']'
  } else if (holdsLongList(reply)) {
    let mark = '{'
    for (const [name, value] of Object.entries(reply as object)) {
      if (value === undefined) continue
      yield `${mark}${JSON.stringify(name)}:`
      yield* writeLong(value)
      mark = ','
    }
    yield '}'
  } else yield JSON.stringify(reply)
}

/** Whether a reply holds a list that takes too long to be written at once. Replies have theirs on top or in `data`. */
export function holdsLongList(reply: unknown, depth = 2): boolean {
  if (isLong(reply) || reply instanceof LongList) return true
  return isPlain(reply) && depth > 0 && Object.values(reply).some((value) => holdsLongList(value, depth - 1))
}

const isLong = (value: unknown): value is readonly unknown[] => Array.isArray(value) && value.length > portion

const isPlain = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype
