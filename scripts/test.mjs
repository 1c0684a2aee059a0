// `npm test` proves the whole project; `npm test -- order` runs only the tests whose path holds one of the names.
// Ends with one line "N passed, N failed". Each run has its own copy of the product, its own database and its own
// ports.
import { spawn } from 'node:child_process'
import { cpSync, existsSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { constants, setPriority } from 'node:os'
import { join } from 'node:path'
import { findChromium, findHeadlessChromium } from './findChromium.mjs'
import { alone, buildClient, buildService, installPackages, project, tool } from './prepare.mjs'

const names = process.argv.slice(2)
const tests = findFiles(['common', 'client', 'service'], /\.test\.tsx?$/)
const journeys = findFiles(['tests'], /\.journey\.ts$/)
if (!tests.length && !journeys.length) {
  console.error(`No test is named ${names.join(' or ')}.`)
  process.exit(1)
}

// Its own end would pass over the removal of the folder.
const leave = () => process.exit(1)
process.on('SIGINT', leave)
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
// A Ctrl-C is heard only between two steps.
await new Promise(setImmediate)
process.off('SIGINT', leave)

let passed = 0
let failed = 0
let isEnding = false
// Ctrl-C reaches the tests too; they stop their databases, and this one waits for them.
process.on('SIGINT', () => (isEnding = true))

await Promise.all([walkJourneys(), checkTheRest()])
console.log(`\n${passed} passed, ${failed} failed`)
process.exit(failed ? 1 : 0)

async function walkJourneys() {
  if (!journeys.length) return
  const chromium = findChromium()
  const env = { CHROMIUM: chromium, HEADLESS_CHROMIUM: findHeadlessChromium() ?? chromium, PRODUCT_DIR: own }
  if (chromium) await runTests('Journeys', 'tests/vitest.config.ts', journeys, env)
  else failed++
}

async function checkTheRest() {
  const checks = [
    ['Types', 'tsc', ['--noEmit', '-p', '.']],
    ['Lint, import rules, no circular imports', 'oxlint', ['--type-aware']],
    ['Format', 'biome', ['format', '.']],
    ['No unused file, export or package', 'knip', []],
  ]
  for (const check of names.length ? [] : checks) {
    if (isEnding) return
    if (await runTool(...check)) passed++
    else failed++
  }
  if (tests.length && !isEnding) await runTests('Service and client', 'vitest.config.ts', tests)
}

/** The files of a kind that were asked for. */
function findFiles(folders, kind) {
  const isAskedFor = (file) => !names.length || names.some((name) => file.toLowerCase().includes(name.toLowerCase()))
  return folders
    .flatMap((folder) => readdirSync(join(project, folder), { recursive: true }).map((file) => join(folder, file)))
    .filter((file) => kind.test(file) && isAskedFor(file))
}

function runTool(title, name, args, env) {
  console.log(`\n— ${title}`)
  const running = spawn(tool(name), args, {
    cwd: project,
    stdio: ['inherit', 'pipe', 'pipe'],
    env: { ...process.env, ...(process.stdout.isTTY && { FORCE_COLOR: '1' }), ...env },
    shell: process.platform === 'win32',
  })
  // Journeys wait for pages as people do; all else takes what they leave of the processors.
  if (!env && running.pid) setPriority(running.pid, constants.priority.PRIORITY_LOW)
  running.stdout.pipe(process.stdout, { end: false })
  running.stderr.pipe(process.stderr, { end: false })
  return new Promise((resolve) => running.on('close', (code) => resolve(code === 0)))
}

/** Runs tests and adds what they counted. */
async function runTests(title, config, files, env) {
  const report = join(own, `${title}.json`)
  const chosen = names.length ? files.map((file) => join(project, file)) : []
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${report}`]
  const isGood = await runTool(title, 'vitest', ['run', '--config', config, ...reporters, ...chosen], env)
  const counted = existsSync(report) ? JSON.parse(readFileSync(report, 'utf8')) : {}
  passed += counted.numPassedTests ?? 0
  failed += counted.numFailedTests || (isGood ? 0 : 1)
}
