let translate = (key: string) => key

/** Hands the device the words of the language on screen. */
export function handTexts(next: (key: string) => string): void {
  translate = next
}

/** Text of a key for what the device shows itself. */
export const textOf = (key: string): string => translate(key)
