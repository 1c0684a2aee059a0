// `npm test` proves the whole project; `npm test -- order` runs only the tests whose path holds one of the names.
// Ends with one line "N passed, N failed". Each run has its own copy of the product, its own database and its own
// ports.
import { spawnSync } from 'node:child_process'
import { cpSync, existsSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { findChromium } from './findChromium.mjs'
import { alone, buildClient, buildService, installPackages, project, tool } from './prepare.mjs'

const names = process.argv.slice(2)
const tests = findFiles(['common', 'client', 'service'], /\.test\.tsx?$/)
const journeys = findFiles(['tests'], /\.journey\.ts$/)
if (!tests.length && !journeys.length) {
  console.error(`No test is named ${names.join(' or ')}.`)
  process.exit(1)
}

const own = await alone(() => {
  installPackages()
  buildService()
  const folder = mkdtempSync(join(project, '.cache', 'test-'))
  process.on('exit', () => rmSync(folder, { recursive: true, force: true }))
  if (!journeys.length) return folder
  buildClient()
  for (const built of ['build', 'dist']) cpSync(join(project, built), join(folder, built), { recursive: true })
  return folder
})

let passed = 0
let failed = 0

if (!names.length) {
  check('Types', 'tsc', ['--noEmit', '-p', '.'])
  check('Lint, import rules, no circular imports', 'oxlint', ['--type-aware'])
  check('Format', 'biome', ['format', '.'])
  check('No unused file, export or package', 'knip', [])
}
if (tests.length) runTests('Service and client', 'vitest.config.ts', tests)
if (journeys.length) {
  const chromium = findChromium()
  if (chromium) runTests('Journeys', 'tests/vitest.config.ts', journeys, { CHROMIUM: chromium, PRODUCT_DIR: own })
  else failed++
}

console.log(`\n${passed} passed, ${failed} failed`)
process.exit(failed ? 1 : 0)

/** The files of a kind that were asked for. */
function findFiles(folders, kind) {
  const isAskedFor = (file) => !names.length || names.some((name) => file.toLowerCase().includes(name.toLowerCase()))
  return folders
    .flatMap((folder) => readdirSync(join(project, folder), { recursive: true }).map((file) => join(folder, file)))
    .filter((file) => kind.test(file) && isAskedFor(file))
}

function runTool(title, name, args, env = {}) {
  console.log(`\n— ${title}`)
  const options = {
    cwd: project,
    stdio: 'inherit',
    env: { ...process.env, ...env },
    shell: process.platform === 'win32',
  }
  return spawnSync(tool(name), args, options).status === 0
}

/** Runs one step and counts it as a test of its own. */
function check(title, name, args) {
  if (runTool(title, name, args)) passed++
  else failed++
}

/** Runs tests and adds what they counted. */
function runTests(title, config, files, env = {}) {
  const report = join(own, `${title}.json`)
  const chosen = names.length ? files.map((file) => join(project, file)) : []
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${report}`]
  const isGood = runTool(title, 'vitest', ['run', '--config', config, ...reporters, ...chosen], env)
  const counted = existsSync(report) ? JSON.parse(readFileSync(report, 'utf8')) : {}
  passed += counted.numPassedTests ?? 0
  failed += counted.numFailedTests || (isGood ? 0 : 1)
}
