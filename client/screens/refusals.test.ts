/*
 * Checks that refusals reach the user as readable sentences in English, Thai and Chinese. The
 * first group sends faulty requests to a real service and reads the notice that displayError shows
 * for each. The second takes the texts that findRefusals collects and words them without any
 * request. Both pass their results through foreignIn, which picks out column names, unfilled
 * places and untranslated words. The spoken language is shared state, so each test sets it and
 * returns to English before it compares.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it, vi } from 'vitest'
import { describeRefusal } from '../core/describeRefusal.ts'
import { type HttpRequest, send } from '../core/http.ts'
import { notices, notyHelper } from '../core/notices.ts'
import { speak } from '../core/texts.ts'
import { bringTexts, type Language, t } from '../core/translations.ts'
import { findRefusals } from '../testing/findRefusals.ts'
import { labelFields } from '../testing/labelRefusal.ts'
import { withRealService } from '../testing/withRealService.ts'

// Vitest hoists this call above the imports, so modules that load idb-keyval get the replacement
// from the start.
vi.mock('idb-keyval', () => import('../testing/memoryKeyval.ts'))
const real = withRealService()

/**
 * The order counts: the expected texts below are listed as English, Thai, Chinese.
 */
const languages = ['en', 'th', 'zh'] as const
// Runs while the module loads, so the texts are there before the first test. Each file of a
// language's folder becomes one entry under its file name.
for (const language of languages) {
  const folder = join(import.meta.dirname, '../translations', language)
  const read = (part: string) => [part, JSON.parse(readFileSync(join(folder, part), 'utf8'))]
  bringTexts(language, Object.fromEntries(readdirSync(folder).map(read)))
}

/** Words that Thai and Chinese readers know as they stand, and the codes that the cases below type. */
const known =
  /\b(Asia\/Bangkok|MB|JPEG|PNG|GIF|WebP|Word|Excel|PowerPoint|CSV|GST|HR|POS|PDF|QR|ID|OTP?|RUNNUM|T-\d|DEMO-\w+|BEV-\d+)\b/g

/** What a reader of Thai or Chinese can't read: a column's name, a code, an English word, an unfilled place. */
const foreignIn = (text: string, language: Language) =>
  language === 'en'
    ? (text.match(/\b[a-z]+_\w+|\b[a-z]+[A-Z]\w*|\{\{|undefined/g) ?? [])
    : (text.replace(known, '').match(/[A-Za-z]{2,}\w*|\{\{/g) ?? [])

const put = (path: string, record: unknown): HttpRequest => ({
  method: 'PUT',
  path,
  body: JSON.stringify(record),
  contentType: 'application/json',
})
/**
 * Searches go out form-encoded, so every value is a string, even for a column of amounts.
 */
const search = (entity: string, fields: Record<string, string>): HttpRequest => ({
  method: 'POST',
  path: `/api/${entity}/`,
  body: String(new URLSearchParams(fields)),
  contentType: 'application/x-www-form-urlencoded',
})
/**
 * upload(21) carries 21 * 2^20 = 22,020,096 bytes: too many for the 20 MB of a file, yet within
 * the 30 MB of a request, so the file's own limit must answer.
 */
const upload = (megabytes: number): HttpRequest => {
  const body = new FormData()
  body.set('routePath', '/Accounting/Master/Bank')
  body.set('file', new Blob([new Uint8Array(megabytes * 2 ** 20)]), 'picture.png')
  return { method: 'PUT', path: '/api/FileTransfer', body }
}
/**
 * Both arguments are spread over values that stand, so a case names just what is wrong:
 * invoice({}, { dt_qty: -1 }) keeps customer, date and price.
 */
const invoice = (header: object, line: object = {}) =>
  put('/api/BillHeader/TaxInvoice/Create', {
    billHeader: { hd_type2: 'INV', hd_customer: 1, hd_trandate: '2026-12-01', ...header },
    billDetail: [{ dt_prdcode: 1, dt_qty: 1, dt_price: 100, promotion_price: 100, ...line }],
  })

const purchase = {
  hd_doc: 'AP-BIL',
  hd_type1: 'AP',
  hd_type2: 'PINV',
  hd_customer: 1,
  hd_store: 1,
  hd_trandate: '2026-12-01',
  details: [{ dt_prdcode: 999_999, dt_qty: 1, dt_price: 1 }],
}

// Each row holds the English sentence, which is also the test's name, the request, and a login
// where it isn't admin.
it.each<[english: string, HttpRequest, login?: string]>([
  ['Code: At most 20 characters.', put('/api/Bank/', { bank_code: 'x'.repeat(21) })],
  ["Code, Name: Data can't be blank.", put('/api/Bank/', {})],
  ['Rate: At most 8 decimals.', put('/api/Currency/', { crcy_rate: '1.234567891' })],
  [
    "Price: This figure can't be negative.",
    put('/api/Product/', { prdt_code: 'T-1', prdt_name1: 'T-1', prdt_price: -1 }),
  ],
  [
    "The end can't be before the start.",
    put('/api/Job/', {
      jb_code: 'T-1',
      jb_name1: 'T-1',
      jb_start_date: '2026-12-02',
      jb_target_end_date: '2026-12-01',
    }),
  ],
  [
    'Country No: This choice no longer exists.',
    put('/api/Bank/', { bank_code: 'T-1', bank_name: 'T-1', bank_country_no: 999 }),
  ],
  ['Duplicate Code Detected', put('/api/Bank/', { bank_code: 'T-2', bank_name: 'T-2' })],
  ["This record can't be deleted. It is used by: Store Mapping", { method: 'DELETE', path: '/api/Debtor/1' }],
  ['Your Ref.: At most 800 characters.', invoice({ hd_yourno: 'x'.repeat(801) })],
  ['Date: This value is missing or not valid.', invoice({ hd_trandate: 'x' })],
  ["A quantity can't be less than 0.", invoice({}, { dt_qty: -1 })],
  ['BEV-0001: Price is lower than the minimum price.', invoice({}, { dt_price: 0.01, promotion_price: 0.01 })],
  ['You need to have debtor selected to proceed!', invoice({ hd_customer: 999 })],
  ['Product: This choice no longer exists.', put('/api/BulkCreate/BillHeader', [purchase])],
  ['Amount: This value is too long or not valid.', search('BillHeader', { hd_amount: 'x' })],
  [
    'E-mail address (Administrator): This value is too long or not valid.',
    put('/public/api/CompanyRegistration/', { company: 'T-1', email: 'T-1', region: 'TH' }),
  ],
  ["The server couldn't read this request.", search('Bank', { orderColumn: 'bank_secret' })],
  ["The server couldn't read this request.", { ...put('/api/Bank/', {}), body: '{"a' }],
  ['This function is no longer available. Close the application and open it again.', put('/api/Gone/', {})],
  ['This file is too large. The limit is 20 MB.', upload(21)],
  ['This is too large to send. The limit is 30 MB.', put('/api/Bank/', { bank_name: 'x'.repeat(31 * 2 ** 20) })],
  ['You do not have sufficient permission.', put('/api/Bank/', {}), 'staff'],
  ['Data not found.', put('/api/Bank/999', {})],
])('%s', async (english, request, login = 'admin') => {
  // Signs in for every case, because the one before may have used another login.
  await real.signIn(login)
  // One that is there already can't be added again.
  await send(put('/api/Bank/', { bank_code: 'T-2', bank_name: 'T-2' })).catch(() => undefined)
  // The same request goes out once per language. The notice is closed before each, so that a
  // request that passes is recorded as "Not refused" and not under the text of the language
  // before.
  const texts: string[] = []
  for (const language of languages) {
    speak(language)
    notyHelper.close()
    await send(request).catch((failure: unknown) => notyHelper.displayError(failure, t))
    texts.push(notices.current?.text ?? 'Not refused')
  }
  // Comes before the expectations: a failing one throws, and the next test would start in Chinese.
  speak('en')
  expect(texts).toEqual([english, expect.stringMatching(/[ก-๙]/), expect.stringMatching(/[一-鿿]/)])
  // One Thai or Chinese character satisfies the patterns above, so this looks for what was left
  // untranslated: "MB" is allowed by the known words, "bank_code" would be reported.
  expect(languages.flatMap((language, at) => foreignIn(texts[at]!, language))).toEqual([])
})

it.each(languages)('refuses in %s, whatever the reason', (language) => {
  speak(language)
  const texts = findRefusals().map(({ text, fields }) => {
    // What a text names beside fields, such as a document, is data.
    const names = fields.length || !text.includes('{{') ? fields : ['7']
    // Questions bring figures along.
    const labels = { ...labelFields(names, language), count: '7', date: '7', until: '7', times: '7', names: '7' }
    const refusal = { error_description: text, fields: names, labels, limit: 5 }
    return describeRefusal(refusal, t)
  })
  speak('en')
  // Without this, a search that finds no refusals would pass, since an empty list has no foreign
  // words either.
  expect(texts.length).toBeGreaterThan(150)
  expect(texts.filter((text) => foreignIn(text, language).length)).toEqual([])
})
