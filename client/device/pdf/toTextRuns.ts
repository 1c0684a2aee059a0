/** A stretch of text that one font can show. */
export interface TextRun {
  text: string
  font: 'Sarabun' | 'Noto'
}

/** Letters, digits, marks and currency signs of Latin and Thai; the Chinese font has most of what else there is. */
const otherScripts = /[^\0-\u024f\u0e00-\u0e5b\u1e00-\u1eff\u2000-\u206f\u20a0-\u20bf\u2122]+/u
const thaiLetters = /[\u0e01-\u0e3a\u0e40-\u0e4e]+/g
let thaiWords: Intl.Segmenter | undefined

/**
 * Text for a document: plain, whatever it looks like, in runs by font. Thai gets invisible marks where a line may end.
 */
export function toTextRuns(text: string): TextRun[] {
  const parts = text.replace(/[ \t\r\n]+/g, ' ').split(new RegExp(`(${otherScripts.source})`, 'u'))
  return parts.flatMap((part, index): TextRun[] => {
    if (!part) return []
    return index % 2
      ? [{ text: part, font: 'Noto' }]
      : [{ text: part.replace(thaiLetters, separateWords), font: 'Sarabun' }]
  })
}

/** Thai has no spaces between words. */
function separateWords(letters: string): string {
  thaiWords ??= new Intl.Segmenter('th', { granularity: 'word' })
  return Array.from(thaiWords.segment(letters), ({ segment }) => segment).join('\u200b')
}
