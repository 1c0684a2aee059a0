/*
 * Checks the layout of the acknowledgement by joining the texts of its lines with bars, so that an
 * expected string also shows where lines end. The cases sit at the edges of the 30-character width
 * and compare the three forms of output.
 */
import { expect, it } from 'vitest'
import type { StoredReceipt } from '../../../common/actions/accounting/accCashBook.ts'
import { buildAcknowledgementReceipt } from './buildAcknowledgementReceipt.ts'

function jobOf(
  changes: Partial<StoredReceipt>,
  form: 'feed' | 'builtIn' | 'pdf' = 'feed',
  comp_address: string | null = null,
) {
  const receipt = { ra_no: 7, ra_receipt_date: '2026-03-01T00:00:00.000Z', ra_receipt_amount: 1234.5, ...changes }
  const company = { comp_name: 'Seroja', comp_regno: null, comp_address, comp_address2: null, comp_tel: '03' }
  const debtor = { dbtr_code: 'A1', dbtr_name1: 'Akar' }
  const source = { receipt: receipt as StoredReceipt, company, debtor, typeName: 'Cash', currency: 'RM' }
  return buildAcknowledgementReceipt(source, form)
}
/**
 * An entry that only feeds paper counts as an empty text, which is why two bars meet before the
 * salesman.
 */
const textOf = (job: ReturnType<typeof jobOf>) => job.map(({ content }) => content?.text ?? '').join('|')

// The label "Description: " takes 13 characters, so 17 more fill the line and the 18th moves to
// the next. The Thai syllable moves as a whole. Two references of 17 characters together still fit
// beside their 13-character label.
it.each([
  [
    {},
    'Date: 2026-03-01|Amount: RM 1,234.50|Ref no. 2: |Description: |Receive Type: Cash|Related Doc: -||Salesman: -|',
  ],
  [{ ra_description: '12345678901234567' }, '|Description: 12345678901234567|Receive'],
  [{ ra_description: '123456789012345678' }, '|Description: 12345678901234567|8|Receive'],
  [{ ra_description: `${'x'.repeat(16)}น้ำ` }, `|Description: ${'x'.repeat(16)}|น้ำ|`],
  [{ ra_reserve_reference: 'IV00001, IV000002' }, '|Related Doc: IV00001, IV000002|'],
  [
    { ra_reserve_reference: 'INV-000123, INV-000124, INV-000125' },
    '|Related Doc: |  INV-000123,  INV-000124|   INV-000125|',
  ],
  [{ ra_reserve_reference: 'INV-2026-000123, B12' }, '|Related Doc: |  INV-2026-000123|   B12|'],
])('lays %j out', (receipt, text) => {
  expect(textOf(jobOf(receipt))).toContain(text)
})

it('cuts an address into three lines at most', () => {
  const lines = jobOf({}, 'feed', `${'a'.repeat(50)}\n${'b'.repeat(45)}`).slice(3, 6)
  // Heading, name and registration number come first, so the address begins at 3. Without its line
  // break it has 95 characters: 30, 30, and the remaining 35 in the last line.
  expect(lines.map(({ content }) => content!.text!.length)).toEqual([30, 30, 35])
})

it('leaves a PDF its texts whole, so that lines break between words', () => {
  const description = 'Settles the deliveries of October and November'
  const job = jobOf({ ra_description: description, ra_reserve_reference: 'INV-1, INV-2, INV-3, INV-4, INV-5' }, 'pdf')
  expect(textOf(job)).toContain(`|Description: ${description}|`)
  expect(textOf(job)).toContain('|Related Doc: INV-1, INV-2, INV-3, INV-4, INV-5|')
})

it('leaves the feeds to a built-in printer, but for one gap and the end', () => {
  const job = jobOf({}, 'builtIn')
  expect(job.filter(({ feed }) => feed)).toEqual([{ feed: 1 }, { feed: 3 }])
  expect(textOf(job)).toContain('|Customer Code:A1|Customer Name:Akar|')
})
