/*
 * Checks how the text of a GST audit file becomes its company, with odd line ends, gaps and a
 * wrong count of company records.
 */
import { expect, it } from 'vitest'
import { GSTAuditFile } from './GSTAuditFile.ts'

/**
 * Stops before the version, the last field, which a test appends where it needs one. The blank
 * before the name shows that fields aren't trimmed.
 */
const record = 'C| Seroja Sdn Bhd|555012-T|0001|01/01/2017|31/03/2017|05/04/2017|2.1'

it.each(['\r\n', '\n', '\r', ''])('reads the company of a record that ends in %j', (end) => {
  expect(new GSTAuditFile(`P|C|x\n${record}|GAFv1.0.0${end}`).company).toMatchObject({
    businessName: ' Seroja Sdn Bhd',
    periodStart: new Date(2017, 0, 1),
    periodEnd: new Date(2017, 2, 31, 23, 59, 59),
    GSTCreationDate: new Date(Date.UTC(2017, 3, 5)),
    GAFVersion: GSTAuditFile.GAF_VERSION,
  })
})

it('takes what is missing or unreadable without failing', () => {
  const { company } = new GSTAuditFile(record.replace('01/01/2017', 'soon'))
  expect([company.GAFVersion, company.periodStart?.getTime()]).toEqual([undefined, Number.NaN])
  expect(new GSTAuditFile().company).toMatchObject({ periodEnd: null, GAFVersion: 'GAFv1.0.0' })
})

// An empty text is still one line, of no type, and fails, whereas no text at all gives an empty
// file. "CC" doesn't count as "C".
it.each(['', 'P|1\nCC|2', `${record}\n${record}`])('refuses %j, which has not one company', (text) => {
  expect(() => new GSTAuditFile(text)).toThrow('GAF should have only one C record.')
})
