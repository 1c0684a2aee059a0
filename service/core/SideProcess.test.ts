import { spawnSync } from 'node:child_process'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { SideProcess, SideProcessEnded } from './SideProcess.ts'

const script = 'areas/files/fileProcess.js'
const rows = Array.from({ length: 200_000 }, (_, no) => ({ no, name: `Row ${no}` }))
const header = { TemplateReportDetails: [{ trdt_field_name: 'name', trdt_display_name: 'Name' }] }
const job = ['writeExport', Buffer.from(JSON.stringify({ header, data: rows }))]

test.each([
  ['time', { time: 20 }],
  ['memory', { time: 60_000, memory: 30 }],
])('a job ends when it takes more %s than allowed', async (_what, limits) => {
  await expect(new SideProcess(script, limits).run(job)).rejects.toBeInstanceOf(SideProcessEnded)
})

test('an idle process keeps the service from nothing', () => {
  const built = join(import.meta.dirname, '..', '..', 'build', 'service', 'core', 'SideProcess.js')
  const work = `const { SideProcess } = await import(${JSON.stringify(built)})
    const answer = await new SideProcess('${script}', { time: 60000 }).run(['readSheet', Buffer.from('none')])
    console.log('result' in answer)`
  const { stdout, signal } = spawnSync(process.execPath, ['--input-type=module', '-e', work], { timeout: 60_000 })
  expect([String(stdout), signal]).toEqual(['true\n', null])
})
