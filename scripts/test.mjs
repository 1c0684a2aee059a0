// `npm test`: proves the whole project. Ends with one line "N passed, N failed".
import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { findChromium } from './findChromium.mjs'
import { buildClient, buildService, installPackages, project, tool } from './prepare.mjs'

installPackages()
buildService()
buildClient()

let passed = 0
let failed = 0

/** Runs one step and counts it as a test of its own. */
function check(title, command, args, env = {}) {
  console.log(`\n— ${title}`)
  const done = spawnSync(command, args, { cwd: project, stdio: 'inherit', env: { ...process.env, ...env }, shell: process.platform === 'win32' })
  if (done.status === 0) passed++
  else failed++
  return done.status === 0
}

check('Types', tool('tsc'), ['--noEmit', '-p', '.'])
check('Lint, import rules, no circular imports', tool('oxlint'), ['--type-aware'])

/** Runs tests and adds what they counted. */
function runTests(title, config, env = {}) {
  const report = join(project, 'node_modules', '.cache', 'kestrova', `${title}.json`)
  rmSync(report, { force: true })
  console.log(`\n— ${title}`)
  spawnSync(tool('vitest'), ['run', '--config', config, '--reporter=default', '--reporter=json', `--outputFile.json=${report}`], { cwd: project, stdio: 'inherit', env: { ...process.env, ...env }, shell: process.platform === 'win32' })
  if (!existsSync(report)) {
    failed++
    return
  }
  const { numPassedTests, numFailedTests, numFailedTestSuites, success } = JSON.parse(readFileSync(report, 'utf8'))
  passed += numPassedTests
  failed += numFailedTests || (success ? 0 : Math.max(1, numFailedTestSuites))
}

runTests('Service and client', 'vitest.config.ts')
const chromium = findChromium()
if (chromium) runTests('Journeys', 'tests/vitest.config.ts', { CHROMIUM: chromium })
else failed++

console.log(`\n${passed} passed, ${failed} failed`)
process.exit(failed ? 1 : 0)
