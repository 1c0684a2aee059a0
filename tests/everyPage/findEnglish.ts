import { tables } from '../../common/dictionary/dictionary.ts'
import { isText } from '../../service/database/columnTypes.ts'
import { companies, type Demo } from './ownDemo.ts'

/** Written in Latin letters in Thai and Chinese too. */
const international = new Set(
  [
    'KestrovaERP Kestrova KESTROVA ZO RIV MOLpay Excel Word PowerPoint Unicode CodeSoft HP Android iOS', // names of products
    'POS QR OT OTP PDF ERP IP ID SIM MB GB km https RGB ISO ABC xls xlsx Ctrl', // said so in both languages
    'JPEG PNG GIF WebP CSV', // kinds of files
    'RM GST SST VAT MSIC BNM BAC CIF RENTAS', // the currency, taxes and numbers of Malaysia's offices and banks
    'INV REC PYM DN CN', // codes of document types, as they begin the documents' numbers
    'YYYY MM DD HH hh mm RUNNUM', // how a date, a time and the form of a number are typed
    'Asia Bangkok', // how a time zone is typed
  ].flatMap((line) => line.split(' ')),
)

/** An address, and the headings that a workbook must have to be imported, are the same in every language. */
const literal = /^(\/[A-Z]\w+)+$|Code.+Date.+Name.+Pattern|Employee Code, Firstname/

/** These hold the interface's own words, which the screens must translate. */
const interfaceTables = ['Route', 'Component', 'ComponentGroup', 'QelWidget']

/** The words in Latin letters; with a digit in it, or of one letter, it is a code. */
const wordsOf = (text: string) =>
  text.match(/[A-Za-z\d]+/g)?.filter((word) => word.length > 1 && !/\d/.test(word)) ?? []

/** Every name, code and remark that the companies have stored, each as its words. */
export async function readStored(demo: Demo): Promise<Set<string>> {
  const selects = tables.flatMap(({ entity, table, columns }) => {
    const texts = Object.entries(columns).filter(([, column]) => isText(column) || column.type === 'html')
    if (!texts.length || interfaceTables.includes(entity)) return []
    return `select unnest(array[${texts.map(([name]) => `"${name}"::text`).join()}]) as text from ${table}`
  })
  const rows = await Promise.all(companies.map((company) => demo.ask(company, selects.join(' union '))))
  const pieces = rows.flat().flatMap(({ text }) => (text as string | null)?.split(/<[^>]*>/) ?? [])
  return new Set(pieces.map((piece) => wordsOf(piece).join(' ')))
}

/**
 * The texts that hold an English word of the interface. Words are data only where they make up a whole stored value
 * that the service has sent for this very page: a department named "Sales" excuses no label elsewhere.
 */
export function findEnglish(texts: readonly string[], stored: ReadonlySet<string>, answers: readonly string[]) {
  let sent: string | undefined
  const isData = (phrase: string) =>
    stored.has(phrase) &&
    (sent ??= ` ${wordsOf(answers.join().replace(/\\[nrt]/g, ' ')).join(' ')} `).includes(` ${phrase} `)
  return texts.filter((text) => {
    const words = literal.test(text) ? [] : wordsOf(text)
    // Places up to which the words are all accounted for.
    const reached = new Set([0])
    for (const from of reached)
      for (let to = from + 1; to <= words.length; to++) {
        const phrase = words.slice(from, to).join(' ')
        if (international.has(phrase) || isData(phrase)) reached.add(to)
      }
    return !reached.has(words.length)
  })
}
