import type { Language } from '../../core/mailTexts.ts'
import { drawPicture, escapeMarkup } from './drawPicture.ts'

export interface Bar {
  label: string
  value: number
  /** It is still growing, as the sales of this month are. */
  is_current: boolean
}

const left = 40
const top = 44
const width = 312
const height = 244
/** Most that a letter takes beside the others in a label. */
const letter = 7.5

const nothing: Readonly<Record<Language, string>> = { en: 'No data', th: 'ไม่มีข้อมูล', zh: '没有数据' }

/** A bar graph as an SVG picture, 10 wide to 9 high. */
export function drawBars(title: string, bars: readonly Bar[], language: Language): string {
  const highest = Math.max(5, ...bars.map(({ value }) => value))
  const step = chooseStep(highest)
  const steps = Math.ceil(highest / step)
  // Nobody draws less than nothing, as in a month of which only returns are left.
  const heightOf = (value: number) => (Math.max(0, value) / (step * steps)) * height
  const wide = width / bars.length
  const amounts = new Intl.NumberFormat(language, { notation: 'compact' })
  const drawnLines = Array.from({ length: steps + 1 }, (_, place) => {
    const y = top + height - heightOf(place * step)
    return `<line x1="${left}" x2="${left + width}" y1="${y}" y2="${y}" stroke="${place ? '#e9edee' : '#7c888c'}"/>
      <text x="${left - 6}" y="${y + 4}" text-anchor="end" font-size="11" fill="#465256">${amounts.format(place * step)}</text>`
  })
  const drawnBars = bars.map(({ label, value, is_current }, place) => {
    const x = left + place * wide
    const room = Math.floor(wide / letter)
    const shown = label.length > room + 1 ? `${label.slice(0, room)}…` : label
    return `<rect x="${x + wide * 0.15}" y="${top + height - heightOf(value)}" width="${wide * 0.7}" height="${heightOf(value)}" fill="${is_current ? '#005d6e' : '#7dc4d5'}"/>
      <text x="${x + wide / 2}" y="${top + height + 18}" text-anchor="middle" font-size="11" ${is_current ? 'font-weight="600"' : ''} fill="#465256">${escapeMarkup(shown)}</text>`
  })
  const isEmpty = bars.every(({ value }) => !value)
  const hint = `<text x="${left + width / 2}" y="${top + height / 2 + 5}" text-anchor="middle" font-size="14" fill="#5d686c">${nothing[language]}</text>`
  return drawPicture(
    { width: 360, height: 324, ground: '#fff' },
    `<text x="6" y="20" font-size="14" font-weight="600" fill="#131f23">${escapeMarkup(title)}</text>${drawnLines.join('')}${drawnBars.join('')}${isEmpty ? hint : ''}`,
  )
}

/** A round number, of which five at most reach the highest value. */
function chooseStep(highest: number): number {
  const power = 10 ** Math.floor(Math.log10(highest / 5))
  return [1, 2, 5, 10].map((factor) => factor * power).find((step) => step * 5 >= highest)!
}
