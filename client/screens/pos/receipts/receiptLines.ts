import type { CompanyName, StoreAddress } from '../../../../common/actions/pos/posCashReg.ts'
import type { ReceiptLine } from '../../../device/printers/ReceiptPrinter.ts'

/** "feed" is for the Bluetooth printer, "builtIn" for printers that end a line with each text. */
export type ReceiptForm = 'feed' | 'builtIn' | 'pdf'

/** Who sold, and where. */
export type Letterhead = CompanyName & StoreAddress

const aligned =
  (align: ReceiptLine['align']) =>
  (text: string, size?: number, fill?: 'after' | 'before'): ReceiptLine => ({
    align,
    content: { text, size, text_space: Boolean(fill), text_space_align: fill === 'before' ? 'right' : undefined },
  })

/** A text, with the width at which it is cut and the side on which it is filled up to that. */
export const [left, centre, right] = [aligned('setAlignLeft'), aligned('setAlignCenter'), aligned('setAlignRight')]

export const dashes = (count: number): string => '-'.repeat(count)

/** The same, with an amount behind the text. */
export const withAmount = (line: ReceiptLine, amount: string): ReceiptLine => ({
  ...line,
  content: { ...line.content!, amount },
})

/** The same, followed by line feeds. */
export const fed = (line: ReceiptLine, feed = 1): ReceiptLine => ({ ...line, feed })

export const addressOf = (store: StoreAddress): string[] =>
  [store.st_address1, store.st_address2, store.st_address3, store.st_address4].filter((line) => line) as string[]

/** Company, store and title, down to the first rule. */
export function buildHeading(head: Letterhead, title: string, form: ReceiptForm, hasFax = true): ReceiptLine[] {
  const isPlain = form === 'builtIn'
  const some = (text: string | null, make: (text: string) => ReceiptLine) => (text ? [make(text)] : [])
  const phone = (label: string) => (number: string) => (isPlain ? centre(number, 30) : centre(label + number, 25))
  const lines = [
    centre(head.comp_name, 30),
    ...some(head.comp_regno, (number) => (isPlain ? centre(number, 25) : centre(`(${number})`, 30))),
    ...addressOf(head).map((line) => centre(line, 30)),
    ...some(head.st_tel, phone('Tel: ')),
    ...some(hasFax ? head.st_fax : null, phone('Fax: ')),
    centre(title, 30),
    centre(dashes(form === 'feed' ? 32 : 30)),
  ]
  return isPlain ? lines : lines.map((line) => fed(line))
}
