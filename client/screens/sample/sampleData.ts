/** What the gallery shows where the company has no records of its own yet. */

/** Figures along common labels, such as months. */
export interface Series {
  labels: string[]
  series: { key: string; values: number[] }[]
}

export interface Slice {
  key: string
  y: number
}

export interface Scatter {
  /** What the two axes measure. */
  axes: readonly [x: string, y: string]
  groups: { key: string; values: { x: number; y: number; size?: number }[] }[]
}

const upTo = (length: number) => Array.from({ length }, (_, at) => at)

/** A hundred points from the middle of 2002 to the start of 2012, each under its year. */
export const chartData: Series = {
  labels: upTo(100).map((at) => String(Math.floor(2002.5 + (at * 9.66) / 99))),
  series: [
    { key: 'Series 1', values: upTo(100).map((at) => Math.round(at * 1.3 + 9 * Math.sin(at / 3) - 5)) },
    { key: 'Series 2', values: upTo(100).map((at) => Math.round(6.5 * Math.cos(at / 7) - 1.5)) },
  ],
}

export const sales = [1, 2].map((store) => ({
  store: `Series ${store}`,
  amounts: upTo(12).map((month) => 100 * (((month * 5 + store * 3) % 7) + store)),
}))

export const pieChartData: Slice[] = Object.entries({
  One: 5,
  Two: 2,
  Three: 9,
  Four: 7,
  Five: 4,
  Six: 3,
  Seven: 9,
}).map(([key, y]) => ({ key, y }))

export const scatterChartData: Scatter = {
  axes: ['x', 'y'],
  groups: upTo(4).map((group) => ({
    key: `Group ${group}`,
    values: [1, 2, 3].map((point) => ({
      x: 0.5 + 1.7 * Math.sin(group * 3 + point),
      y: 0.5 + 1.7 * Math.cos(group * 7 + point * 2),
      size: point / 3,
    })),
  })),
}

export const prints = ['M', 'F', 'M', 'M', 'F', 'F', 'M'].map((sex, at) => ({
  id: at + 1,
  name: 'ABCDEFG'.charAt(at).repeat(3),
  sex,
  age: 18,
}))

export const debtor = { dbtr_code: 'VALUE', dbtr_name1: 'VALUE', dbtr_off_tel: 'VALUE' }

export const userRows = upTo(50).map((at) => ({
  usrId: at + 1,
  username: `User ${at + 1}`,
  useraddr1: `User Address 1 - ${at + 1}`,
  useraddr2: `User Address 2 - ${at + 1}`,
  userdate: '2016-08-01T00:00:00.000Z',
}))
