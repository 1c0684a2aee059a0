/** What other keyboards, phones and copied texts write for plain signs, in the order of `plainSigns`. */
export const otherSigns = [
  '\u2018\u2019\u02BC\u00B4\u2032\uFF07',
  '\u2010\u2011\u2012\u2212',
  '\u00A0\u2000\u2001\u2002\u2003\u2004\u2005\u2006\u2007\u2008\u2009\u200A\u202F\u205F\u3000',
  // Wide brackets, commas and the like belong to Chinese; a wide "<" must never become markup.
  '＃％＊＋－．／０１２３４５６７８９＝＠＿',
  'ＡＢＣＤＥＦＧＨＩＪＫＬＭＮＯＰＱＲＳＴＵＶＷＸＹＺａｂｃｄｅｆｇｈｉｊｋｌｍｎｏｐｑｒｓｔｕｖｗｘｙｚ',
  // Thai marks of Windows fonts, which stand lower or further left there: texts copied from PDFs have them.
  '\uF700\uF701\uF702\uF703\uF704\uF705\uF706\uF707\uF708\uF709\uF70A\uF70B\uF70C\uF70D\uF70E\uF70F',
  '\uF710\uF711\uF712\uF713\uF714\uF715\uF716\uF717\uF718\uF719\uF71A',
  // These can't be seen, and have no plain sign.
  '\u00AD\u200B\u200E\u200F\u202A\u202B\u202C\u202D\u202E\u2060\u2066\u2067\u2068\u2069\uFEFF',
].join('')

export const plainSigns = [
  "''''''",
  '----',
  ' '.repeat(15),
  '#%*+-./0123456789=@_',
  'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz',
  '\u0E10\u0E34\u0E35\u0E36\u0E37\u0E48\u0E49\u0E4A\u0E4B\u0E4C\u0E48\u0E49\u0E4A\u0E4B\u0E4C\u0E0D',
  '\u0E31\u0E4D\u0E47\u0E48\u0E49\u0E4A\u0E4B\u0E4C\u0E38\u0E39\u0E3A',
].join('')

/**
 * How Thai is spelled, whichever key was pressed first: a sara am of two halves is one, a tone mark stands before it but
 * behind any other vowel of its letter, and two sara e are one sara ae.
 */
export const thaiSpellings = [
  ['\u0E4D([\u0E48\u0E49\u0E4A\u0E4B]?)\u0E32|\u0E33([\u0E48\u0E49\u0E4A\u0E4B])', '$1$2\u0E33'],
  ['([\u0E48\u0E49\u0E4A\u0E4B\u0E4C])([\u0E31\u0E34\u0E35\u0E36\u0E37\u0E38\u0E39])', '$2$1'],
  ['\u0E40\u0E40', '\u0E41'],
] as const

const meant = new Map(Array.from(otherSigns, (sign, at) => [sign, plainSigns[at] ?? '']))
const other = new RegExp(`[${otherSigns}]`, 'g')
const spellings = thaiSpellings.map(([typed, spelled]) => [new RegExp(typed, 'g'), spelled] as const)

/**
 * A text as it is stored, searched and compared, whichever keyboard it comes from: what looks or reads the same is the
 * same. Never for passwords. `alikeInSql` of the service says the same to the database.
 */
export const makeAlike = (text: string): string =>
  spellings.reduce(
    (written, [typed, spelled]) => written.replace(typed, spelled),
    text.normalize('NFC').replace(other, (sign) => meant.get(sign)!),
  )

export const thaiDigits = '๐๑๒๓๔๕๖๗๘๙'

/** A text with the digits that codes, figures and phone numbers have. Names and notes keep Thai ones. */
export const latinDigits = (text: string): string =>
  text.replace(/[๐-๙]/g, (digit) => String(thaiDigits.indexOf(digit)))

/** What a search for a text with figures finds: names have the digits of whichever keyboard wrote them. */
export const withEitherDigits = (text: string): string[] => {
  const plain = latinDigits(text)
  return [...new Set([text, plain, plain.replace(/\d/g, (digit) => thaiDigits[Number(digit)]!)])]
}

/** A code, such as an employee's, a product's or a login, as it is stored. */
export const makeCode = (text: string): string => latinDigits(makeAlike(text)).trim()

/** Curved quotes, wide brackets and commas, long dashes: texts keep them, but a search for one finds the plain sign too. */
const looseSigns = [/["“”„″＂]/g, /[(（]/g, /[)）]/g, /[,，]/g, /[–—]/g] as const

/** The same in small letters, for a comparison of words. */
export const foldText = (text: string): string =>
  looseSigns.reduce(
    (folded, signs, at) => folded.replace(signs, '"(),-'[at]!),
    latinDigits(makeAlike(text)).toLowerCase(),
  )

/**
 * What tells nothing in a code, reference or name: blanks, hyphens, the "PO No.", "Job" or "File" before a number, full stops
 * but for those within a figure, since phones set them behind what is dictated, and accents, which many keyboards lack:
 * "Muller" is "Müller". `writtenOf` of the service asks the database for it.
 */
export const untold = [
  String.raw`^\s*(?:#|(?:[pw][/.]?o|(?:work\s*)?order|job|file|ref|no|ใบสั่งซื้อ|ใบสั่งงาน|งาน|แฟ้ม|订单|工单|档案)(?![a-z]))[\s.:：#-]*(?:(?:no|เลขที่|号)(?![a-z])[\s.:：#-]*)?(?=.*\d)`,
  String.raw`[\s-]|(\d\.(?=\d))|[.。\u0300-\u036F]`,
].join('|')

const saysNothing = new RegExp(untold, 'gs')

/** What a code, reference or name says, however it was typed, in small letters and with plain digits. */
export const foldCode = (text: string): string =>
  latinDigits(text.toLowerCase().normalize('NFD')).replace(saysNothing, '$1')

/** What Thai joins with a name at one time and leaves out at another: "Mr", "Mrs", "Miss" or "shop". */
export const thaiTitles = '^(ร้าน|คุณ|นางสาว|นาง|นาย)+'

/** A code whose hyphens are blanks: many people write one for the other, in their lists as on the telephone. */
export const spaceCode = (text: string): string => text.replace(/[\s-]+/g, ' ').trim()

/** A text with each sign of which a search finds other forms replaced. */
export const replaceLoose = (text: string, by: string): string =>
  looseSigns.reduce((replaced, signs) => replaced.replace(signs, by), text)
