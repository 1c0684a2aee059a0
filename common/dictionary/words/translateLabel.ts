/**
 * A label in another language, undefined where the word list doesn't reach. Besides whole texts the list holds patterns
 * for endings, such as "… Code"; numbered texts ("Address 2", "Percent Price B") keep their number.
 */
export function translateLabel(text: string, words: Readonly<Record<string, string>>): string | undefined {
  if (Object.hasOwn(words, text)) return words[text]
  const [, stem, letter, number] = /^(.+?)(?: ([A-F])| ?(\d+))$/.exec(text) ?? []
  const numbered = stem && translateLabel(stem, words)
  if (numbered) return `${numbered} ${letter ?? number}`
  for (const { index } of text.matchAll(/ /g)) {
    const pattern = words[`…${text.slice(index)}`]
    const start = pattern && translateLabel(text.slice(0, index), words)
    if (start) return pattern.replace('…', start)
  }
  return undefined
}
