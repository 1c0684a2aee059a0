/** An exact number: a fraction of whole numbers, so that 0.1 + 0.2 is 0.3. */
type Exact = readonly [over: bigint, under: bigint]

export interface ResultForm {
  /** Decimals written; 2 when absent. */
  decimals?: number
  /** Only the whole part of the result counts. */
  isWhole?: boolean
  /** The result loses its sign. */
  isAbsolute?: boolean
}

/**
 * Works out a formula of numbers, names, + - * / % and parentheses, e.g. "amount-(rate/(100+rate))*amount".
 * Answers nothing while a name has no number, for what is no formula, and for a division by zero.
 */
export function evaluateFormula(
  formula: string,
  valueOf: (name: string) => string | undefined,
  form: ResultForm = {},
): string | undefined {
  const tokens = formula.match(/\d+(?:\.\d*)?|\.\d+|\w+|\S/g) ?? []
  let at = 0

  const readSum = (): Exact => {
    let left = readProduct()
    while (tokens[at] === '+' || tokens[at] === '-') left = operations[tokens[at++]!]!(left, readProduct())
    return left
  }
  const readProduct = (): Exact => {
    let left = readFactor()
    while (tokens[at] === '*' || tokens[at] === '/' || tokens[at] === '%')
      left = operations[tokens[at++]!]!(left, readFactor())
    return left
  }
  const readFactor = (): Exact => {
    const token = tokens[at++] ?? ''
    if (token === '+') return readFactor()
    if (token === '-') return operations['-']!([0n, 1n], readFactor())
    if (token !== '(') return parseExact(/^[A-Za-z_]/.test(token) ? (valueOf(token) ?? '') : token)
    const inner = readSum()
    if (tokens[at++] !== ')') throw new NotComputable()
    return inner
  }

  try {
    const result = readSum()
    return at === tokens.length ? writeExact(result, form) : undefined
  } catch (failure) {
    if (failure instanceof NotComputable) return undefined
    throw failure
  }
}

class NotComputable extends Error {}

const operations: Readonly<Record<string, (left: Exact, right: Exact) => Exact>> = {
  '+': ([a, b], [c, d]) => [a * d + c * b, b * d],
  '-': ([a, b], [c, d]) => [a * d - c * b, b * d],
  '*': ([a, b], [c, d]) => [a * c, b * d],
  '/': ([a, b], [c, d]) => {
    if (!c) throw new NotComputable()
    return c < 0n ? [-a * d, b * -c] : [a * d, b * c]
  },
  // The remainder takes the sign of the left side.
  '%': ([a, b], [c, d]) => {
    if (!c) throw new NotComputable()
    return [(a * d) % (c * b), b * d]
  },
}

function parseExact(text: string): Exact {
  const found = /^\s*([+-]?)(\d*)(?:\.(\d*))?\s*$/.exec(text)
  const [, sign, whole = '', decimals = ''] = found ?? []
  if (!whole && !decimals) throw new NotComputable()
  return [BigInt(`${sign === '-' ? '-' : ''}${whole}${decimals}`), 10n ** BigInt(decimals.length)]
}

/** Writes a number with fixed decimals, halves rounded away from zero. */
function writeExact([over, under]: Exact, { decimals = 2, isWhole, isAbsolute }: ResultForm): string {
  const size = over < 0n ? -over : over
  const scale = 10n ** BigInt(decimals)
  const scaled = isWhole ? (size / under) * scale : (size * scale * 2n + under) / (under * 2n)
  const digits = String(scaled).padStart(decimals + 1, '0')
  const text = decimals ? `${digits.slice(0, -decimals)}.${digits.slice(-decimals)}` : digits
  return over < 0n && scaled && !isAbsolute ? `-${text}` : text
}
