/** The deepest record of any call lies ten levels deep. */
const mostLevels = 100

/**
 * The value of a JSON text from outside. What is nested deeper than anything we know is refused like what can't be read:
 * whoever walks through it later would run out of room.
 */
export function readJson(text: string): unknown {
  const value: unknown = JSON.parse(text)
  if (isDeeper(value, mostLevels)) throw new SyntaxError('The text is nested too deep.')
  return value
}

function isDeeper(value: unknown, levels: number): boolean {
  if (typeof value !== 'object' || value === null) return false
  if (!levels) return true
  const items: readonly unknown[] = Array.isArray(value) ? value : Object.values(value)
  return items.some((item) => isDeeper(item, levels - 1))
}
