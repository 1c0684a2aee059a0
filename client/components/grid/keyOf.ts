const keys = new WeakMap<object, number>()
let lastKey = 0

/** Key of a row for as long as it lives: what is being typed in it stays with it when rows come and go before it. */
export function keyOf(row: object): number {
  const key = keys.get(row) ?? ++lastKey
  keys.set(row, key)
  return key
}
