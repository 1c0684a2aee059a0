/*
 * Checks that the parts of `writeLong` join to the JSON that `JSON.stringify` gives, and that the
 * event loop turns between them. While a reply is written, a second loop counts turns until
 * `isWritten` stops it.
 */
import { setImmediate } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { LongList } from './LongList.ts'
import { holdsLongList, writeLong } from './writeLong.ts'

/**
 * 1201 rows make portions of 500, 500 and 201. The curly quotes take several bytes each, and
 * `left` must vanish from the JSON.
 */
const rows = Array.from({ length: 1201 }, (_, no) => ({ no, name: `“${no}”`, left: undefined }))

test('a long list is written as others are, in parts between which others are served', async () => {
  const packed = new LongList()
  for (const start of [0, 500, 1000]) await packed.add(rows.slice(start, start + 500))
  const cases: [unknown, unknown][] = [
    [rows, rows],
    [
      { data: rows, left: undefined, more: null },
      { data: rows, more: null },
    ],
    [{ data: { rows: packed, count: 1201 } }, { data: { rows, count: 1201 } }],
    [{ data: new LongList() }, { data: [] }],
  ]
  for (const [reply, same] of cases) {
    expect(holdsLongList(reply)).toBe(true)
    let turns = 0
    let isWritten = false
    const others = (async () => {
      for (; !isWritten; turns++) await setImmediate()
    })()
    let text = ''
    for await (const part of writeLong(reply)) text += String(part)
    isWritten = true
    await others
    expect(JSON.parse(text)).toEqual(JSON.parse(JSON.stringify(same)))
    if (text.length > 1000) expect(turns).toBeGreaterThan(2)
  }
  // Exactly 500 rows are still written at once; a list is long from 501.
  expect([{ data: rows.slice(0, 500) }, null, undefined, 'text'].map((reply) => holdsLongList(reply))).not.toContain(
    true,
  )
})
