/** Pixels, or a text of digits followed by px, rem, em, % or nothing. */
export type Length = number | string | undefined

/** The size at which a picture is shown when one side is given; the other follows in proportion. */
export function displaySize(width: Length, height: Length, base: { width: number; height: number }) {
  if (typeof height !== 'number') height = derive(width, base.height / base.width) ?? derive(height, 1) ?? base.height
  if (typeof width !== 'number') width = derive(height, base.width / base.height) ?? base.width
  return { width, height }
}

function derive(given: Length, ratio: number): Length {
  const [, digits, unit] = /^(\d+(?:\.\d+)?)(px|rem|em|%|)$/.exec(String(given)) ?? []
  if (!digits) return undefined
  const other = Math.round(Number(digits) * ratio)
  if (typeof given === 'number' || unit === 'px') return other
  return unit!.endsWith('em') ? 10 * other : `${other}${unit}`
}
