import { expect, test } from 'vitest'
import { findMistakes, readSettings } from './settings.ts'

const findMistaken = (env: Record<string, string>) => findMistakes(readSettings(env)).map((text) => text.split(' ')[0])

test('A setting that can not be meant so is named before anything is touched', () => {
  expect(findMistaken({ PORT: '80a' })).toEqual(['PORT'])
  const mistaken = {
    PORT: '80800',
    REGISTRATION: 'false',
    DEMO: 'no',
    KEEP_FREE_MB: '5GB',
    TRUST_PROXY: '10.0.0.7, proxy.example',
    DATABASE_URL: 'db.example:5432',
    SMTP_URL: 'mail.example:25',
    PUBLIC_URL: 'erp.example:8443',
    SERVER_TH: 'th.example',
  }
  expect(findMistaken(mistaken)).toEqual(Object.keys(mistaken))
  expect(findMistaken({})).toEqual([])
  expect(
    findMistaken({
      HOST: '::1',
      TRUST_PROXY: '10.0.0.7,fd00::/8 192.168.0.0/16',
      DATABASE_URL: 'postgres://me@%2Frun%2Fpostgresql:5432/erp',
      SMTP_URL: 'smtps://user:p%40ss@mail.example?from=erp@example.com',
      PUBLIC_URL: 'https://erp.example/',
    }),
  ).toEqual([])
})

test('A door is closed by 0 and open by 1 or nothing', () => {
  for (const [text, isOpen] of [
    ['0', false],
    ['1', true],
    ['', true],
  ] as const)
    expect(readSettings({ REGISTRATION: text, DEMO: text })).toMatchObject({ registration: isOpen, demo: isOpen })
})
