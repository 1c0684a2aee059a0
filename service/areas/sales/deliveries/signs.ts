import { type Bill, lastDayOf, nameOf, type OpenOrder, placeOf, referenceOf, wordsIn, wordsOf } from './delivery.ts'
import type { Goods } from './goods.ts'

/**
 * Whether a sale's "Your Ref." names an order by its own number, such as "SO000012" or just "so 12", beside whatever
 * else stands there: whoever writes it knows for which order it is.
 */
export const isNamed = (order: Pick<OpenOrder, 'header'>, bill: Bill['header']): boolean => findNumber(order, bill) >= 0

/** Where it does; -1 for nowhere. */
export function findNumber({ header }: Pick<OpenOrder, 'header'>, bill: Bill['header']): number {
  const { hd_type1, hd_yourno } = bill
  if (hd_type1 !== 'AR' || !hd_yourno || !header.hd_refno) return -1
  const [, prefix = '', figures] = /^(.*?)0*(\d+)$/.exec(header.hd_refno) ?? []
  // Each line of an invoice asks this of hundreds of orders.
  if (!figures || !hd_yourno.includes(figures)) return -1
  if (!prefix && isOfOtherParty({ header }, bill)) return -1
  const signs = Array.from(prefix.replace(/[\s-]/g, ''), (sign) => sign.replace(/[^\w]/, '\\$&')).join('[\\s-]*')
  // A bare figure may stand for anything else, unless it stands alone.
  const number = prefix ? `(?<![a-z\\d])${signs}[\\s-]*0*${figures}(?!\\d)` : `(^|,)\\s*0*${figures}\\s*(,|$)`
  return hd_yourno.search(new RegExp(number, 'i'))
}

/** A school pays for what a pupil's mother has ordered, or an insurer for a repair. */
export const isOfOtherParty = ({ header }: Pick<OpenOrder, 'header'>, bill: Bill['header']) =>
  header.hd_customer !== bill.hd_customer

/**
 * Whether an order's day has come, and it was there, when a bill was saved; one that the bill names is meant in any
 * case.
 */
export function isDue(order: OpenOrder, { header, savedAt = 'infinity' }: Bill, goods: Goods): boolean {
  const { hd_trandate, hd_sys_add_date } = order.header
  return (hd_trandate <= lastDayOf(header, goods) && hd_sys_add_date <= savedAt) || isNamed(order, header)
}

/** Whoever writes an order's reference on a bill says that it is for that one. */
export const hasReference = ({ header }: OpenOrder, references: readonly string[]) =>
  header.hd_active !== 9 && references.includes(referenceOf(header))

export const hasName = ({ header }: OpenOrder, bill: Bill['header']) =>
  nameOf(bill) !== '' && nameOf(bill) === nameOf(header)

/** Whether an order may be that of whom a bill names: all words of that stand there, as "Das" does for Mr Das. */
export function mayHaveName({ header }: OpenOrder, bill: Bill['header']): boolean {
  const [words, written] = [wordsIn(bill.hd_name1), wordsOf(header)]
  return words.length > 0 && words.every((word) => written.includes(word))
}

/**
 * Whether a bill that says nothing of an order speaks for another job: it has another address or reference, or isn't in
 * the name in which somebody has ordered.
 */
export const isForOther = ({ header }: OpenOrder, bill: Bill['header']) =>
  isToOtherPlace({ header }, bill) ||
  areOther(referenceOf(header), referenceOf(bill)) ||
  (nameOf(header) !== '' && nameOf(header) !== nameOf(bill))

/**
 * Whether a bill bears another number of the order's own series, such as the policy of another car: "MV-0098813/27" is
 * none of "MV-0098812/27". A bare figure may be that of its own delivery.
 */
export function isNumberedApart({ header }: OpenOrder, bill: Bill['header']): boolean {
  const [one, other] = [referenceOf(header), referenceOf(bill)]
  const formOf = (reference: string) => reference.replace(/\d/g, '0')
  return one !== other && /\p{L}/u.test(one) && /\d{4}/.test(one) && formOf(one) === formOf(other)
}

/** Whether an order's goods go elsewhere than a bill's, where both say where. */
export const isToOtherPlace = ({ header }: Pick<OpenOrder, 'header'>, bill: Bill['header']) =>
  areOther(placeOf(header), placeOf(bill))

const areOther = (one: number | string, other: number | string) => Boolean(one && other) && one !== other

/** Whether two orders have different remarks, on the whole or on some products. */
export const areRemarkedOtherwise = (one: OpenOrder, other: OpenOrder, products: ReadonlySet<number | null>): boolean =>
  areOther(one.header.hd_remark ?? '', other.header.hd_remark ?? '') ||
  areOther(remarksOn(one, products), remarksOn(other, products))

const remarksOn = ({ lines }: OpenOrder, products: ReadonlySet<number | null>): string =>
  [...new Set(lines.flatMap((line) => (products.has(line.dt_prdcode) && line.dt_userdefine1) || []))].sort().join('\n')
