/*
 * Turns a receipt and its details into a list of printer lines, from the company's head to the
 * transaction number. The form decides two things: whether lines carry their own feeds, and
 * whether long texts are cut to the width or left whole. References have their own layout on
 * paper, in listReferences.
 */
import type { StoredReceipt } from '../../../common/actions/accounting/accCashBook.ts'
import { formatNumber } from '../../core/numbers.ts'
import { companyTime } from '../../device/companyTime.ts'
import { cutText } from '../../device/printers/cutText.ts'
import type { ReceiptJob, ReceiptLine } from '../../device/printers/ReceiptPrinter.ts'

/** All that stands on an acknowledgement. */
export interface Acknowledged {
  receipt: StoredReceipt
  company: Readonly<Record<'comp_name' | 'comp_regno' | 'comp_address' | 'comp_address2' | 'comp_tel', string | null>>
  debtor: { dbtr_code: string; dbtr_name1: string }
  typeName: string
  /** Sign before the amount. */
  currency: string
}

const width = 30

/**
 * The receipt that tells a debtor what was received from him. Built-in printers end each line themselves; a PDF's page
 * breaks long texts between words.
 */
export function buildAcknowledgementReceipt(source: Acknowledged, form: 'feed' | 'builtIn' | 'pdf'): ReceiptJob {
  const { receipt, company, debtor, typeName, currency } = source
  // True for a PDF too; only the built-in printer goes without.
  const feeds = form !== 'builtIn'
  const cutFor = (text: string, lines: number) => (form === 'pdf' ? [text] : cutText(text, width, lines))
  // Fixes the alignment first, then makes lines from a text, a feed and a size. A null text
  // becomes an empty line, so missing company details still take their place.
  const lineOf =
    (align: ReceiptLine['align']) =>
    (text: string | null, feed = 1, size = width): ReceiptLine => ({
      align,
      content: { text: text ?? '', size },
      ...(feeds && { feed }),
    })
  const [centre, left] = [lineOf('setAlignCenter'), lineOf('setAlignLeft')]
  const blank = feeds ? ' ' : ''
  // The address loses its line breaks before it is cut, since cutting goes by width alone; a PDF
  // gets a space in their place. The date is the first ten characters of the stored text, with no
  // shift of time zone.
  return [
    centre('RECEIPT ACKNOWLEDGEMENT', 2),
    centre(company.comp_name),
    centre(company.comp_regno, 1, 25),
    ...cutFor((company.comp_address ?? '').replace(/\r?\n/g, form === 'pdf' ? ' ' : ''), 3).map((text) => centre(text)),
    centre(company.comp_address2),
    centre(company.comp_tel, 1, 25),
    { feed: 1 },
    left(`Customer Code:${blank}${debtor.dbtr_code}`),
    left(`Customer Name:${blank}${debtor.dbtr_name1}`, 2),
    left(`Date: ${receipt.ra_receipt_date.slice(0, 10)}`, 1, 25),
    ...[
      `Amount: ${currency} ${formatNumber(receipt.ra_receipt_amount)}`,
      ...cutFor(`Ref no. 2: ${receipt.ra_cheque_refno2 ?? ''}`, 2),
      ...cutFor(`Description: ${(receipt.ra_description ?? '').replace(/\s*\n\s*/g, ' ')}`, 3),
      ...cutFor(`Receive Type: ${typeName}`, 2),
      ...(form === 'pdf'
        ? [`Related Doc: ${receipt.ra_reserve_reference || '-'}`]
        : listReferences(receipt.ra_reserve_reference || '-')),
    ].map((text) => left(text)),
    ...(feeds ? [{ feed: 1 }] : []),
    left(`Salesman: ${receipt.user_login_name ?? '-'}`),
    left(companyTime.show().format('YYYY-MM-DD hh:mm a')),
    left(`Transaction No: ${receipt.ra_post_ref ?? receipt.ra_no}`, 4),
    ...(feeds ? [] : [{ feed: 3 }]),
  ]
}

/** A few references stand beside their label; more follow beneath it, short ones two to a line. */
function listReferences(references: string): string[] {
  const label = 'Related Doc: '
  if (label.length + references.length <= width) return [label + references]
  const pieces = references.split(',')
  // The length of the first reference decides for the whole list: INV-000123 has 10 characters and
  // gives two to a line, INV-2026-000123 has 15 and gives one.
  const perLine = pieces[0]!.length <= 13 ? 2 : 1
  // Only each perLine-th place starts a line; the others yield an empty array, which flatMap
  // drops. Pieces keep the space that followed their comma, so later ones stand one space further
  // in.
  const lines = pieces.flatMap((_, at) => (at % perLine ? [] : `  ${pieces.slice(at, at + perLine).join(', ')}`))
  return [label, ...lines]
}
