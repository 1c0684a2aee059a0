/** What a text must look like for one `validation_type`. */
export interface ValueRule {
  pattern: RegExp
  /** Translation key of the sentence under a field that holds something else. */
  hint: string
}

/** The checks of texts by `validation_type`. Figures have a rule of their own; other types check nothing. */
export const valueRules: Readonly<Record<string, ValueRule | undefined>> = {
  email: {
    pattern: /^([\w'+-]+(?:\.[\w'+-]+)*)@((?:[\w-]+\.)*\w[\w-]{0,66})\.([a-z]{2,63}(?:\.[a-z]{2})?)$/i,
    hint: 'Please input data is email format.',
  },
  only_en: { pattern: /^[0-9A-Za-z]+$/, hint: 'English language only' },
  lower: { pattern: /^[a-z]+$/, hint: 'Please input data in lower-case.' },
  upper: { pattern: /^[A-Z]+$/, hint: 'Please input data in upper-case.' },
  only_th: { pattern: /^[0-9\u0E01-\u0E59]+$/, hint: 'Thai language only' },
  withoutSpecialCharacter: {
    pattern: /^[a-zA-Z0-9\u0E01-\u0E59]+$/,
    hint: 'English and Thai languages only. No special character.',
  },
}
