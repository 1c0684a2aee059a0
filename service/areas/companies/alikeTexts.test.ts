/*
 * Checks that texts which look the same but consist of different characters end up in one form,
 * and are found and refused as one. The first test fills a company with texts as they were typed,
 * expects them mended once somebody has signed in, then searches and adds records in other
 * spellings, and finally has the company upgraded again. The second follows such codes through
 * clocking and selling. Within a test the steps build on each other: later searches need the
 * records added before.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { makeAlike } from '../../../common/rules/makeAlike.ts'
import type { Row } from '../../core/call.ts'
import { raw, sql } from '../../database/sql.ts'
import { openOldCompany } from '../../testing/openOldCompany.ts'
import { openTestService, type TestService } from '../../testing/openTestService.ts'
import { upgradeWhenUsed } from './upgradeCompany.ts'

let tested: TestService
beforeAll(async () => {
  tested = await openTestService()
})
afterAll(() => tested.close())

/** What keyboards write, and what is meant by it. */
const names = [
  ['ขวดนํ้ามัน', 'ขวดน้ำมัน'],
  ['ถังน้ํามัน', 'ถังน้ำมัน'],
  ['คํานวณ', 'คำนวณ'],
  ['เเก้วเเตก', 'แก้วแตก'],
  ['Nguyễn Hồng'.normalize('NFD'), 'Nguyễn Hồng'],
  ['Chef’s Choice', "Chef's Choice"],
  ['‘Oʼclock’ 24\\7', "'O'clock' 24\\7"],
  ['Straits Café 茶', 'Straits Café 茶'],
  ['ท่ีนอน นำ้ตาล สิทธ์ิ ๗๐๐ มล.', 'ที่นอน น้ำตาล สิทธิ์ ๗๐๐ มล.'],
  ['ＡＢｚ－１２＿９（大）', 'ABz-12_9（大）'],
  ['\u202AO´Neil\u00A0Tea\u200BTime‑7\u202C', "O'Neil TeaTime-7"],
  ['เฟอร์นิเจอร์ท\uF702\uF70Aด\u0E35 น\uF711\uF714\u0E32 ป\uF704\uF713น', 'เฟอร์นิเจอร์ที่ดี น้ำ ปื่น'],
  ['Plain', 'Plain'],
] as const

test('Names that look alike are stored, found and refused as one, also those that an older version has stored', async () => {
  // Keeps the expected complaint out of the output and records it for the check further down.
  const log = vi.spyOn(console, 'error').mockImplementation(() => undefined)
  const written = names.map(([name]) => name)
  // The ordinality numbers the names from 1, so their codes are B1 to B13, which sets them apart
  // from the two Thai codes added after them.
  const old = await openOldCompany(
    tested,
    sql`insert into bankmst (bank_code, bank_name)
      select 'B' || place, name from unnest(${written}::text[]) with ordinality as typed (name, place)
      union all values ('ค่านํ้า', 'Older’s'), ('ค่าน้ำ', 'Newer’s')`,
  )
  const admin = await old.signIn('admin')
  const stored = await old.rows<{ bank_name: string }>(sql`select bank_name from bankmst
    where bank_code ~ '^B[0-9]+$' order by bank_no`)
  // Rows come back in the order of their insertion, which is that of `names`, so the two lists can
  // be compared place by place.
  expect(stored.map(({ bank_name }) => bank_name)).toEqual(names.map(([, meant]) => meant))
  // The function alone must give the same texts as the mended table, or a typed search would miss
  // what is stored.
  expect(written.map(makeAlike)).toEqual(names.map(([, meant]) => meant))

  // The typed form must lead to the mended record by each of four ways: free search and a filter
  // on the name, both in the list and in the options of a selection.
  for (const [name, meant] of names) {
    const found = await Promise.all([
      admin.post('/api/Bank', { q: name }).then(({ body }) => body.data.rows),
      admin.post('/api/Bank', { bank_name: name }).then(({ body }) => body.data.rows),
      admin.get(`/api/SelectOptions/Bank?search=${encodeURIComponent(name)}`).then(({ body }) => body.data),
      admin
        .get(`/api/SelectOptions/Bank?where=${encodeURIComponent(JSON.stringify({ bank_name: name }))}`)
        .then(({ body }) => body.data),
    ])
    expect(
      found.map(([row]) => row?.bank_name),
      name,
    ).toEqual([meant, meant, meant, meant])
  }

  // Two codes had been told apart only by how they were typed: both records stay, and the log names them.
  const alike = () =>
    old.rows(sql`select bank_code, bank_name from bankmst where bank_code like 'ค่า%' order by bank_no`)
  // The names are mended, the quote in 'Older’s' included, but the codes stay as typed: made
  // alike, they would be one code twice.
  expect(await alike()).toEqual([
    { bank_code: 'ค่านํ้า', bank_name: "Older's" },
    { bank_code: 'ค่าน้ำ', bank_name: "Newer's" },
  ])
  expect(log.mock.calls.flat().join()).toMatch(/bankmst.*ค่าน้ำ/)
  log.mockRestore()
  await admin.put('/api/Bank', { bank_code: 'A-100', bank_name: '上海（集团） 3/4” A-1' })
  // The first is ค่าน้ำ typed in other characters; the other two are A-100 with a wide letter,
  // another hyphen and Thai digits, or in lower case with invisible characters and a blank. Each
  // must be refused as a duplicate.
  for (const bank_code of ['ค่าน้ํา', 'Ａ‑１๐๐', '\u200Ba-100 \u200E'])
    expect(await admin.put('/api/Bank', { bank_code, bank_name: 'Once more' })).toMatchObject({
      status: 409,
      body: { fields: ['bank_code'] },
    })
  // Names keep their Thai digits, codes have none.
  for (const typed of [{ q: 'a-๑๐๐' }, { bank_code: 'a-๑๐๐' }])
    expect((await admin.post('/api/Bank', typed)).body.data.rows).toMatchObject([{ bank_code: 'A-100' }])
  const { body: named } = await admin.put('/api/Bank', { bank_code: 'D-7', bank_name: 'น้ำส้ม ๗๕๐ มล.' })
  // Digits match across both scripts, and the words may come in another order or be only some of
  // those in the name.
  for (const typed of [{ q: '750 ส้ม' }, { bank_name: 'ส้ม 750 มล' }, { bank_name: '๗๕๐' }])
    expect((await admin.post('/api/Bank', typed)).body.data.rows, JSON.stringify(typed)).toMatchObject([
      { bank_no: named.bank_no },
    ])
  // Brackets and quotes stay as their keyboard has written them, and are found by any other.
  const { body } = await admin.post('/api/Bank', { q: '上海(集团) 3/4" A–1' })
  // The answer shows the name as it was stored, not as it was searched for.
  expect(body.data.rows.map((row: Row) => row.bank_name)).toEqual(['上海（集团） 3/4” A-1'])

  // The version before this one stored Thai from PDFs, and barcodes, as they came.
  await old.rows(
    raw(`insert into bankmst (bank_code, bank_name) values ('PDF', 'ท\uF702\uF70Aว\uF70Aาง');
      update productmst set prdt_barcode = (array['8 851234 567890', '8851234 567890'])[place]
        from (select prdt_no as product, row_number() over () as place from productmst limit 2) two where prdt_no = product;
      update kestrova.companies set given = given || '{"mends": 10}' where id = ${old.company.id};
      comment on schema ${old.company.schema} is 'older'`),
  )
  // The statements above bypass the handlers, so their texts are stored unmended, and they set
  // back what the company has recorded about its state. This upgrade therefore has them to mend.
  await upgradeWhenUsed(tested.service)
  // The stored name held characters from the private use area for its Thai marks, which no
  // keyboard types; the search uses the ordinary ones.
  expect((await admin.post('/api/Bank', { q: 'ที่ว่าง' })).body.data.rows).toMatchObject([{ bank_code: 'PDF' }])
  // A label of one's own may be scanned with its blanks.
  for (const scanned of ['8851234567890', '8851%20234567%20890'])
    expect((await admin.get(`/api/Product/WithTaxGroup/${scanned}`)).status).toBe(200)
})

test('Codes with a long dash, wide brackets or Thai digits are known at the clock and the till', async () => {
  const admin = await tested.signIn('admin')
  const emp_code = 'N–7（夜）'
  const { emp_id } = (await admin.put('/api/Employee/', { emp_code, emp_firstname: 'Night' })).body
  const clocktimes = [{ data: { emp_code, datetime: '2025-03-03 01:00:00' } }]
  await admin.put('/api/TimeSheet/Create', { type: 'qelkeyin', clocktimes })
  // Selects no columns, so each clock time found comes back as an empty object. The single `{}`
  // expected below thus stands for exactly one row.
  const stored = sql`select from company_1.thp_timesheet where time_empid = ${emp_id}`

  await admin.put('/api/Product/', { prdt_code: 'ส-๗๐๐', prdt_name1: 'Soap', prdt_unit: 'PCS', prdt_price: 9.95 })
  const found = await admin.get(`/api/Product/WithTaxGroup/${encodeURIComponent('ส-๗๐๐')}`)
  // Typed with Thai digits both when added and when looked up, the code is answered as ส-700.
  expect([await tested.service.database.rows(stored), found.body]).toMatchObject([[{}], { prdt_code: 'ส-700' }])

  // Who has just typed a Thai name scans the barcode on the same keyboard.
  const scan = (prdt_barcode: string) => admin.put(`/api/Product/${found.body.prdt_no}`, { prdt_barcode })
  // On the Thai layout the keys for digits write these letters: ค is 8, ถ is 5, จ is 0. The second
  // text would read 90345 by the same keys, but has to stay as typed.
  for (const [typed, barcode] of [
    ['คคถจจจๅๅๅจจภุ', '8850001110046'],
    ['ตจ-ภถ', 'ตจ-ภถ'],
  ] as const)
    expect((await scan(typed)).body).toMatchObject({ prdt_barcode: barcode })
})
