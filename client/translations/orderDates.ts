import type { PluginFunc } from 'dayjs'

type Orders = readonly (readonly [RegExp, string])[]

const monthFirst = /(M{3,4}),? (D{1,2}),? YYYY/

/** By locale: how the parts of a date with the month's name are put in the order that its readers expect. */
const orders: Readonly<Record<string, Orders>> = {
  th: [
    [monthFirst, '$2 $1 YYYY'],
    [/(ddd|MMM),/g, '$1'],
  ],
  'zh-cn': [
    [monthFirst, 'YYYY年M月D日'],
    [/D{1,2} M{3,4} YYYY/, 'YYYY年M月D日'],
    [/M{3,4},? YYYY/, 'YYYY年M月'],
    [/(ddd),? (\S+日)/, '$2 $1'],
  ],
}

/** Lets screens write their date formats as English has them, whatever language is shown. */
export const orderDates: PluginFunc = (_options, { prototype }) => {
  // oxlint-disable-next-line typescript/unbound-method
  const { format } = prototype
  prototype.format = function (pattern) {
    const own = orders[this.locale()] ?? []
    return format.call(this, pattern && own.reduce((text, [from, to]) => text.replace(from, to), pattern))
  }
}
