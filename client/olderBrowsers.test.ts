import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'

/** A script with such an expression doesn't load at all before Safari 16.4. */
const lookbehind = /\(\?<[=!]/

test('No script that browsers load has an expression which older ones refuse', () => {
  const files = ['client', 'common'].flatMap((folder) =>
    readdirSync(folder, { recursive: true, encoding: 'utf8' }).map((file) => join(folder, file)),
  )
  const sources = files.filter((file) => /\.tsx?$/.test(file) && !file.includes('.test.') && !file.includes('public'))
  expect(sources.length).toBeGreaterThan(500)
  expect(sources.filter((file) => lookbehind.test(readFileSync(file, 'utf8')))).toEqual([])
})
