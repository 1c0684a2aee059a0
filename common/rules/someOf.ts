/** The first of many names, for a notice that tells them, and a sign where there are more. */
export const someOf = (names: readonly string[], most = 5): string[] => [
  ...names.slice(0, most),
  ...(names.length > most ? ['…'] : []),
]
