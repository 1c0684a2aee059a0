import { drawPicture, escapeMarkup } from '../drawPicture.ts'

export interface Bar {
  label: string
  value: number
  /** It is still growing, as the sales of this month are. */
  is_current: boolean
}

const left = 36
const top = 44
const width = 312
const height = 244

/** A bar graph as an SVG picture, 10 wide to 9 high. */
export function drawBars(title: string, bars: readonly Bar[]): string {
  const highest = Math.max(5, ...bars.map(({ value }) => value))
  const step = chooseStep(highest)
  const steps = Math.ceil(highest / step)
  const heightOf = (value: number) => (value / (step * steps)) * height
  const wide = width / bars.length
  const drawnLines = Array.from({ length: steps + 1 }, (_, place) => {
    const y = top + height - heightOf(place * step)
    return `<line x1="${left}" x2="${left + width}" y1="${y}" y2="${y}" stroke="${place ? '#e9edee' : '#7c888c'}"/>
      <text x="${left - 6}" y="${y + 4}" text-anchor="end" font-size="11" fill="#465256">${place * step}</text>`
  })
  const drawnBars = bars.map(({ label, value, is_current }, place) => {
    const x = left + place * wide
    return `<rect x="${x + wide * 0.15}" y="${top + height - heightOf(value)}" width="${wide * 0.7}" height="${heightOf(value)}" fill="${is_current ? '#005d6e' : '#7dc4d5'}"/>
      <text x="${x + wide / 2}" y="${top + height + 18}" text-anchor="middle" font-size="11" ${is_current ? 'font-weight="600"' : ''} fill="#465256">${escapeMarkup(label)}</text>`
  })
  return drawPicture(
    { width: 360, height: 324, ground: '#fff' },
    `<text x="6" y="20" font-size="14" font-weight="600" fill="#131f23">${escapeMarkup(title)}</text>${drawnLines.join('')}${drawnBars.join('')}`,
  )
}

/** A round number, of which five at most reach the highest value. */
function chooseStep(highest: number): number {
  const power = 10 ** Math.floor(Math.log10(highest / 5))
  return [1, 2, 5, 10].map((factor) => factor * power).find((step) => step * 5 >= highest)!
}
