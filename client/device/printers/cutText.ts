/**
 * Each with its marks, and a Thai one with the vowels before and behind it. Not every browser has an `Intl.Segmenter`,
 * and documents must open in all.
 */
const letters = /[เ-ไ]?.\p{M}*[าำ]?ะ?/gsu

/**
 * A text in lines of `width` places; the last of `most` takes all the rest. A Thai vowel or tone that stands on its
 * letter takes no place.
 */
export function cutText(text: string, width: number, most = Infinity): string[] {
  const lines = ['']
  let free = width
  for (const [letter] of text.matchAll(letters)) {
    const places = letter.replace(/\p{M}/gu, '').length
    if (places > free && lines.length < most) {
      lines.push('')
      free = width
    }
    lines[lines.length - 1] += letter
    free -= places
  }
  return lines
}
