/** Texts by language and key. */
const texts: Record<string, Record<string, string>> = {}
let current = 'en'

export const addTexts = (language: string, more: Record<string, string>): void => {
  texts[language] = { ...texts[language], ...more }
}

export const speak = (language: string): void => {
  current = language
}

/** The language on screen. */
export const spoken = (): string => current

/** Text of a key in the current language, else in English, else the key itself. Placeholders are written {{name}}. */
export function translate(key: string, values: Record<string, unknown> = {}): string {
  const text = texts[current]?.[key] ?? texts.en?.[key] ?? key
  return text.replace(
    /\{\{\s*(\w+)\s*\}\}/g,
    (placeholder, name: string) => `${(values[name] as string | number | undefined) ?? placeholder}`,
  )
}
