import { byColumn } from './byColumn.ts'
import { th } from './th.ts'
import { translateLabel } from './translateLabel.ts'
import { zh } from './zh.ts'

const words = { th, zh }

/** A label in a language, undefined where the word lists don't reach. `column` is the one that it stands for. */
export const labelIn = (language: 'en' | 'th' | 'zh', text: string, column = ''): string | undefined =>
  language === 'en' ? text : (byColumn[column]?.[language] ?? translateLabel(text, words[language]))
