import { foldCode, thaiTitles } from '../../../../common/rules/makeAlike.ts'
import type { ComposedHeader, ComposedLine } from '../composeDocument.ts'
import type { OrderState } from './followDeliveries.ts'
import type { Goods, Line, Price } from './goods.ts'

/** What deliveries read of a bill: a tax invoice, or a supplier's. */
export interface Bill {
  header: Pick<ComposedHeader, 'hd_transno' | 'hd_type1' | 'hd_type2' | 'hd_customer' | 'hd_trandate'> & {
    hd_delto?: number | null
    hd_store?: number | null
    /** Its customer's reference: whoever has several jobs at once names the one that it is for. */
    hd_yourno?: string | null
    /** Whom its paper names: those who order by telephone may all share one record. */
    hd_name1?: string | null
    /** Goods of which it brings what was ordered for a later day, too. */
    hd_early?: string | null
  }
  /** Those without an amount are free pieces. */
  lines: readonly Line[]
  /** Its user's last save, where that is past: what was ordered since is not its to deliver. */
  savedAt?: string
}

/**
 * The last day whose orders of some goods a bill may deliver, or of any. A supplier's bears the day of his paper, whenever the
 * order was written down, so it brings whatever he has still to bring.
 */
export const lastDayOf = ({ hd_type1, hd_trandate, hd_early }: Bill['header'], goods?: Goods): string =>
  hd_type1 === 'AR' && !hd_early?.split(' ').includes(String(goods)) ? hd_trandate : 'infinity'

/** Where a document's goods go: to an address of its customer, or from a supplier to a store. */
export const placeOf = ({ hd_type1, hd_delto, hd_store }: Bill['header']): number =>
  (hd_type1 === 'AR' ? hd_delto : hd_store) || 0

/**
 * A customer's reference, however it was typed: a car's plate or a phone number has blanks or hyphens at one time and
 * none at another, and a Thai office writes its numbers in Thai digits. A supplier's bill has its own number there.
 */
export const referenceOf = ({ hd_type1, hd_yourno }: Pick<Bill['header'], 'hd_type1' | 'hd_yourno'>): string =>
  hd_type1 === 'AR' ? foldCode(hd_yourno ?? '') : ''

/** No number among others has more letters: an invoice that names a month's orders would have thousands to try. */
const longestNumber = 50

/** What may be a reference, and where it stands. */
interface Candidate {
  text: string
  begin: number
  end: number
}

/** From the first number of a range to its last: "- ", "to", "ถึง" or "至", and at times what stands before the first one, too. */
const range = /^\s*(?:[-–~]|to\s|until\s|ถึง|至|到)\s*([^,;/&+()]*?)(\d{1,9})(?=[\s,;/&+()]|$)/i
/** No list of jobs that somebody writes as a range is longer. */
const longestRange = 100
/** A range without blanks, as "4711-4718": its ends are as long, and near to each other, unlike those of "2701-0005". */
const tightRange = /(?<![^\s,;/&+()])(\p{L}*)(\d{3,9})(?=[-–~]\1(\d{3,9})(?![^\s,;/&+()]))/giu

/**
 * The beginning of a list with its first number apart, and another number of it, such as "5, 9 + 11" or "102, 103
 * painted"; in "5, 9 doors" or "5, 9/2" there is none. Those of "Note 113/27, 114/27" have their year each.
 */
const lists = [
  [
    /^\s*([^,;&+()]*?)(\d+)\p{L}*$/u,
    /\s*([,;&+]|\s\/\s)\s*([^\s,;/&+()]*\d[^\s,;/&+()]*)(?=\s*(?:[,;&+()]|\s\/\s|$)|(?<=\d{3})\s)/y,
  ],
  [/^\s*([^,;&+()]*?)(\d+[/-]\d+)$/, /\s*([,;&+])\s*(\d+[/-]\d+)(?=\s*(?:[,;&+()]|$))/y],
] as const

/**
 * What may be an order's reference in a sale's "Your Ref.": all of it, or a number among others, such as a job's before that
 * of its customs declaration. One begins with a word and ends with one. Of those that begin at one place the longest comes
 * first. A figure as short as a taxi's number stands for an order only by itself: in "1/2027", "31 Jan" or "Week 2" it is a
 * piece of something else. Of "Week 1 to 3", week 2 is one, too, and so is flat 9 of "Flat 5 and 9" or "Flats 5, 9".
 */
export function referencesIn(header: Pick<Bill['header'], 'hd_type1' | 'hd_yourno'>): Candidate[][] {
  const whole = referenceOf(header)
  if (!whole) return []
  const written = plainLists(header.hd_yourno!).replace(tightRange, (begun, _, first: string, last: string) => {
    const count = Number(last) - Number(first)
    return first.length === last.length && count > 0 && count <= longestRange ? `${begun} ` : begun
  })
  const alone = new Set(listedIn(written))
  const isNumber = (text: string, part: string) =>
    alone.has(text) || (/\d/.test(text) && (text.length > 2 || /\p{L}/u.test(part)))
  // "Flats 5 and 9" stand for "Flat 5 & 9", "Flat 102/103" for "Flat 102,103", and "Flat no. 5" and "Flat #5" for "Flat 5".
  // All else keeps its place.
  const plain = written
    .replace(/(?<=\p{L}\s+)no(?:\.|\b)\s*:?(?=\s*\d)|(?<=\p{L}\s*)#(?=\s*\d)/giu, (sign) => ' '.repeat(sign.length))
    .replace(/(?:(?<=x|ch|sh|ss)es|(?<=\p{L}{2})s)(?=\s+\S*\d)/giu, (ending) => ' '.repeat(ending.length))
    .replace(/(?:\s(?:and|dan)\s|\s*(?:และ|和))\s*(?=\S*\d)/gi, (and) => '&'.padEnd(and.length))
    .replace(/(?<=\d{3})\/(?=\d{3})/g, ',')
  const found = [...new Set([written, plain])].flatMap((text) => numbersIn(text, isNumber))
  found.sort(([one], [other]) => one!.begin - other!.begin)
  return [[{ text: whole, begin: 0, end: written.length }], ...found]
}

function numbersIn(written: string, isNumber: (text: string, part: string) => boolean): Candidate[][] {
  const ends = Array.from(written.matchAll(/(?<=[^\s,;/&+()-])(?=[\s,;/&+()]|$)/g), ({ index }) => index).reverse()
  // A dash behind a word leads to the second end of something: "Jan - Mar 2027" isn't March alone.
  const begins = /(?<=^|[,;/&+()]|\p{Nd}[^\s,;/&+()]*\s+)(?=[^,;/&+()])|(?<=\p{L}[^\s,;/&+()]*\s+)(?=[\p{L}\p{Nd}])/gu
  const numbers = Array.from(written.matchAll(begins), ({ index: begin }) =>
    ends
      .filter((end) => end > begin && end <= begin + longestNumber)
      .map((end) => ({ text: foldCode(written.slice(begin, end)), begin, end }))
      .filter(({ text, end }) => isNumber(text, written.slice(begin, end))),
  )
  const behind = numbers.flatMap((found) =>
    found.flatMap((first) => [
      ...listRange(first, written),
      ...lists.flatMap((list) => listFurther(first, written, list)),
    ]),
  )
  return [...numbers, ...behind].filter(([first]) => first)
}

/** The numbers of a list behind its first one, each with what stands before that: "Flat ", "KC-" or "27-". */
function listFurther(
  { begin, end }: Candidate,
  written: string,
  [beginning, further]: (typeof lists)[number],
): Candidate[][] {
  const [, before = '', first] = beginning.exec(written.slice(begin, end)) ?? []
  const found: Candidate[][] = []
  let former = Number(first)
  further.lastIndex = end
  while (before && found.length < longestRange) {
    const [, sign, number = ''] = further.exec(written) ?? []
    const word = /^\d/.test(number) ? before : before.slice(0, before.lastIndexOf(' ') + 1)
    // "Room 14, 2" is one room for two nights.
    const isCount = sign !== '&' && number.length < 3 && Number(number) < former
    if (!number || !word || isCount) break
    const last = further.lastIndex
    found.push([{ text: foldCode(word + number), begin: last - number.length, end: last }])
    former = Number(number)
  }
  return found
}

/** The numbers of a range behind its first one, each by itself. */
function listRange({ begin, end }: Candidate, written: string): Candidate[][] {
  const [, before = '', first = ''] = /^(.*?)(\d{1,9})$/.exec(written.slice(begin, end)) ?? []
  const [, again = '', last = ''] = range.exec(written.slice(end)) ?? []
  const count = Number(last) - Number(first)
  const isAlike = [foldCode(before), ''].includes(foldCode(again))
  // As small as it is by itself, it may be a day.
  const isNumber = /[\p{L}\d]/u.test(before) || first.length > 2
  if (!last || !isAlike || !isNumber || count > longestRange) return []
  // They stand before the last one, as the lines of an invoice do.
  return Array.from({ length: Math.max(count, 0) }, (_, at) => {
    const number = String(Number(first) + at + 1).padStart(first.length, '0')
    return [{ text: foldCode(before + number), begin: end, end }]
  })
}

/** What an order's reference lists, such as a town's "PO 4711" and the job's own "27-0143"; nothing where it is one number. */
export function numbersOf(header: Pick<Bill['header'], 'hd_type1' | 'hd_yourno'>): string[] {
  const listed = referenceOf(header) ? listedIn(plainLists(header.hd_yourno!)) : []
  return listed.length > 1 && listed.every((text) => /\d/.test(text)) ? listed : []
}

/**
 * What an invoice may bear of a customer's reference in place of all of it: of "Knife 0421" just "0421", or "Santoku 0421",
 * and of "Room 14 tap" or "Crane VBA 31" the room or the plate. A figure as short as a day or a month tells nothing without
 * its word, nor does a year.
 */
export function partsOf(header: Signed): ReadonlySet<string> {
  const parts = referencesIn(header).flat()
  const numbers = parts.flatMap(({ text }) => (isTelling(text) && !/[,;/&+()]/.test(text) ? text : []))
  return new Set([...numbers, ...endsOf(header), ...wordsOf(header)])
}

/**
 * What somebody in a hurry writes of the plate "DEX4711" or of a machine's frame number: just its last figures, four of
 * them or more.
 */
export function endsOf({ hd_type1, hd_yourno }: Signed): string[] {
  const ends = hd_type1 === 'AR' ? (hd_yourno ?? '').matchAll(/(?<=\p{L})\d{3,}(?![\p{L}\d])/gu) : []
  const tails = Array.from(ends, ([end]) =>
    Array.from({ length: Math.max(end.length - 3, 1) }, (_, from) => end.slice(from)),
  )
  return tails.flat().filter(isTelling)
}

/**
 * Among what walk-in customers have ordered "Raj" tells whose it is, whatever else was noted: "Raj red, Saturday". Whoever
 * writes orders puts the name into either box, at one time with "Mr" and at another without.
 */
export const wordsOf = ({ hd_type1, hd_yourno, hd_name1 }: Signed): string[] =>
  hd_type1 === 'AR' ? [hd_yourno, hd_name1].flatMap(wordsIn) : []

export const wordsIn = (text?: string | null): string[] =>
  Array.from((text ?? '').matchAll(/[\p{L}\p{M}]{2,}/gu), ([word]) => foldCode(word).replace(titles, ''))
    .flatMap(splitChinese)
    .filter(Boolean)

/** What stands in many names: "Mr Raj" is no "Mr Lim", nor is "Lotus Sdn Bhd" another company. Thai joins them with a name. */
const titles = new RegExp(
  `^(mr|mrs|ms|miss|mdm|madam|dr|encik|puan|cik|tuan|datuk|dato|datin|haji|hajah|bin|binti|sdn|bhd|ltd|pte|co)$|${thaiTitles}`,
)

/**
 * Chinese has no blanks, so its surname and each two signs stand for words: "黄美玲" has them in common with "黄女士",
 * and "业务部礼盒" with "业务部".
 */
function splitChinese(word: string): string[] {
  if (!/\p{Script=Han}/u.test(word)) return [word]
  const parts = word.split(chineseTitles).flatMap((part) => part.match(/\p{Script=Han}+|\P{Script=Han}{2,}/gu) ?? [])
  return parts.flatMap((part) => {
    const signs = Array.from(part)
    const pairs = signs.slice(1).map((sign, at) => signs[at]! + sign)
    return /\p{Script=Han}/u.test(part) ? [signs[0]!, ...pairs] : part
  })
}

const chineseTitles = /先生|太太|女士|小姐|夫人|老[板闆师師]|[师師]傅|[医醫]生|有限公司/

type Signed = Pick<Bill['header'], 'hd_type1' | 'hd_yourno' | 'hd_name1'>

/** All that a sale may bear of an order's reference and name. */
export const textsOf = (header: Signed): ReadonlySet<string> =>
  new Set([
    ...referencesIn(header).flatMap((found) => found.map(({ text }) => text)),
    ...endsOf(header),
    ...wordsOf(header),
  ])

export const isTelling = (text: string): boolean => /\d/.test(text) && text.length > 2 && !/^(19|20|25)\d\d$/.test(text)

const plainLists = (text: string) => text.replace(/[，；、（）]/g, ',').replace(/(?<=\d)[号號]/g, ' ')

const listedIn = (text: string) => text.split(/[,;&+()]|\s\/\s/).map(foldCode)

/** The name on a sale's paper, however it was typed. */
export const nameOf = ({ hd_type1, hd_name1 }: Pick<Bill['header'], 'hd_type1' | 'hd_name1'>): string =>
  hd_type1 === 'AR' ? foldCode(hd_name1 ?? '') : ''

/** An order that bills may deliver. */
export interface OpenOrder extends OrderState {
  header: OrderState['header'] &
    Bill['header'] &
    Pick<ComposedHeader, 'hd_sys_add_date' | 'hd_active'> & {
      hd_refno?: string
      hd_counted_id?: string | null
      hd_remark?: string | null
      /** Of its delivery address. */
      street?: string | null
      /** Percent off the whole of it. */
      hd_percent?: number | null
    }
  lines: (OrderState['lines'][number] &
    Partial<Pick<ComposedLine, 'dt_pvat_type' | 'dt_pvat_percent' | 'dt_rec_price' | 'dt_userdefine1'>> & {
      dt_transeqno: number
      dt_discountable?: number | null
    })[]
}

/** So much of some goods has left an order with a bill, or what nobody had ordered. */
export interface Taking {
  order?: OpenOrder
  customer: number
  /** Where they went; none for the customer's own address. */
  address: number | null
  goods: Goods
  /** The bill's own. */
  price: Price
  quantity: number
  /** Its number, once it is stored. */
  no?: number
}
