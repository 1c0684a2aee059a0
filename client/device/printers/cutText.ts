const letters = new Intl.Segmenter()

/**
 * A text in lines of `width` places; the last of `most` takes all the rest. A Thai vowel or tone stands on its letter: it
 * takes no place, and begins no line.
 */
export function cutText(text: string, width: number, most = Infinity): string[] {
  const lines = ['']
  let free = width
  for (const { segment } of letters.segment(text)) {
    const places = segment.replace(/\p{M}/gu, '').length
    if (places > free && lines.length < most) {
      lines.push('')
      free = width
    }
    lines[lines.length - 1] += segment
    free -= places
  }
  return lines
}
