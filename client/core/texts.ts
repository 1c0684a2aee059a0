/** Texts by language, part and key. Parts are kept apart, since one key means different things in different ones. */
const texts: Record<string, Record<string, Readonly<Record<string, string>>>> = {}
let current = 'en'

export const addTexts = (language: string, part: string, more: Record<string, string>): void => {
  texts[language] = { ...texts[language], [part]: more }
}

export const speak = (language: string): void => {
  current = language
}

/** The language on screen. */
export const spoken = (): string => current

/** Text of a key in the first of the parts that has it, in the current language, else in English. */
export function findText(key: string, parts: Iterable<string>): string | undefined {
  for (const part of parts) {
    const text = texts[current]?.[part]?.[key] ?? texts.en?.[part]?.[key]
    if (typeof text === 'string') return text
  }
  return undefined
}
