import { drawPicture, escapeMarkup } from '../../areas/dashboard/drawPicture.ts'

export interface Poster {
  title: string
  /** Two or three rows of a short word and what it stands for. */
  rows: readonly (readonly [string, string])[]
}

/** A notice as it hangs on the office door, as an SVG picture. */
export function drawPoster({ title, rows }: Poster): string {
  const height = 150 + rows.length * 90
  const drawn = rows.map(([word, meaning], place) => {
    const y = 130 + place * 90
    return `<rect x="40" y="${y}" width="150" height="66" rx="4" fill="#005d6e"/>
      <text x="115" y="${y + 44}" text-anchor="middle" font-size="30" fill="#fff" font-weight="600">${escapeMarkup(word)}</text>
      <text x="214" y="${y + 43}" font-size="28" fill="#131f23" font-weight="600">${escapeMarkup(meaning)}</text>`
  })
  return drawPicture(
    { width: 800, height, ground: '#d7eef4' },
    `<text x="40" y="82" font-size="42" fill="#004a57" font-weight="600">${escapeMarkup(title)}</text>${drawn.join('')}`,
  )
}
