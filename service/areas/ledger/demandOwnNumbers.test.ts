/*
 * Tries through the service's own routes which number prefixes, formats and names document types
 * may have. Both tests share one service and one signed-in admin, and what a request stores stays
 * for those after it, so the order of the requests matters.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { Row } from '../../core/call.ts'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'

let tested: TestService
let admin: Caller
beforeAll(async () => {
  tested = await openTestService()
  admin = await tested.signIn('admin')
})
afterAll(() => tested.close())

/**
 * Adds a type of debtors' invoices unless `more` says otherwise.
 */
const addType = (name: string, prefix: string, more: Row = {}) =>
  admin.put('/api/BillControl/', {
    bilctrl_doc: 'AR-BIL',
    bilctrl_type: 'I',
    bilctrl_name: name,
    bilctrl_desc: name,
    bilctrl_prefix: prefix,
    ...more,
  })
/**
 * The counter's present sref_cur is part of its path, so it is read first.
 */
const formatOf = async (type: string, sref_custom_format: string) => {
  const { sref_cur } = (await admin.get(`/api//RefNoStat/Refno/${type}`)).body.data
  return admin.put(`/api/RefNoStat/${type}/ALL/${sref_cur}`, { sref_flag_custom: 1, sref_custom_format })
}

// Case and zeros before the running number do not tell two series apart: "iv" and "IV0" both come
// down to the signs of "IV". Refused types are not stored, so VAN can be tried again.
it('gives no two types of invoices and credit notes the same numbers', async () => {
  const taken = 'Another type of invoices or credit notes has these numbers already.'
  // The tax invoice has "IV", the cash invoice "CI", and the journals the names of their types.
  for (const [answer, field] of [
    [await addType('VAN', 'iv'), 'bilctrl_prefix'],
    [await addType('VAN', 'IV0', { bilctrl_digit: 5 }), 'bilctrl_prefix'],
    [await addType('VAN', 'CDN'), 'bilctrl_prefix'],
    [await admin.put('/api/BillControl/AR-BIL/I/CSI', { bilctrl_prefix: 'IV' }), 'bilctrl_prefix'],
    [await formatOf('AR/INV', 'IV{RUNNUM}'), 'sref_custom_format'],
    [await formatOf('AR/CDN', 'INV{RUNNUM}'), 'sref_custom_format'],
  ] as const)
    expect(answer).toMatchObject({ status: 400, body: { error_description: taken, fields: [field] } })

  // These run in turn. The yearly format of AR/INV must be stored before the prefixes with a year
  // are tried: "IV-2026" has a dash where that format has a digit, but "IV2027-" fits it sign for
  // sign.
  const answers = [
    await addType('VAN', 'VN'),
    // Orders, suppliers' invoices and receipts have numbers of their own.
    await addType('RUSH', 'IV', { bilctrl_doc: 'AR-ORD', bilctrl_type: 'S' }),
    await formatOf('AP/INV', 'IV{RUNNUM}'),
    await formatOf('AR/INV', 'IV{YYYY}-{RUNNUM}'),
    await admin.put('/api/BillControl/AR-BIL/I/INV', { bilctrl_prefix: 'IV', bilctrl_desc: 'Invoice' }),
    await addType('PLAIN', 'IV-2026'),
  ]
  expect(answers.map(({ status }) => status)).toEqual(answers.map(() => 200))
  // The journal's numbers have each year in turn.
  expect(await addType('YEARLY', 'IV2027-')).toMatchObject({ status: 400, body: { error_description: taken } })
  // Sent at once, either may win, hence the sorting. The check takes the books' lock before it
  // reads the other series.
  const both = await Promise.all([addType('NORTH', 'NS'), addType('SOUTH', 'NS')])
  expect(both.map(({ status }) => status).sort((one, other) => one - other)).toEqual([200, 400])
  const many = ['EAST', 'WEST'].map((name) => ({
    bilctrl_doc: 'AR-BIL',
    bilctrl_type: 'I',
    bilctrl_name: name,
    bilctrl_desc: name,
    bilctrl_prefix: 'EW',
  }))
  // Within one bulk request the second record already meets the first, and the field carries its
  // index.
  const refusal = { status: 400, body: { error_description: taken, fields: ['records.1.bilctrl_prefix'] } }
  expect(await admin.put('/api/BulkCreate/BillControl', many)).toMatchObject(refusal)
})

it('keeps a document type from taking over the documents of another one by its name', async () => {
  const path = '/api/BillControl/AR-BIL/I/CSI'
  // Neither the small letters nor the other bilctrl_type make this a new name beside CSI.
  const refused = await addType('csi', 'CS', { bilctrl_type: 'A' })
  expect(refused).toMatchObject({ status: 409, body: { fields: ['bilctrl_doc', 'bilctrl_name'] } })
  // Each class has its own names.
  expect((await addType('CSI', 'CS', { bilctrl_doc: 'AR-ORD', bilctrl_type: 'S' })).status).toBe(200)
  // A type saved again does not clash with its own name.
  expect((await admin.put(path, { bilctrl_desc: 'Cash Invoice' })).status).toBe(200)
})
