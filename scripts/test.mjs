// `npm test` proves the whole project; `npm test -- order` runs only the tests whose path holds one of the names.
// Ends with one line "N passed, N failed", and names before it the journeys that passed only at the second try. Each run
// has its own copy of the product, its own database and its own ports.
import { spawn } from 'node:child_process'
import { cpSync, existsSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { constants, getPriority, setPriority } from 'node:os'
import { join, relative, resolve } from 'node:path'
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
/** What went wrong at the first try of journeys that then passed. */
const mishaps = []
let isEnding = false
// Ctrl-C reaches the tests too; they stop their databases, and this one waits for them.
process.on('SIGINT', () => (isEnding = true))

await Promise.all([walkJourneys(), checkTheRest()])
for (const { name, why } of mishaps)
  console.log(`\nPassed at the second try: ${name}\n  ${why.replaceAll('\n', '\n  ')}`)
console.log(`\n${passed} passed, ${failed} failed`)
process.exit(failed ? 1 : 0)

async function walkJourneys() {
  if (!journeys.length) return
  const chromium = findChromium()
  const env = { CHROMIUM: chromium, HEADLESS_CHROMIUM: findHeadlessChromium() ?? chromium, PRODUCT_DIR: own }
  if (!chromium) {
    failed++
    return
  }
  const walk = (title, files) => runTests(title, 'tests/vitest.config.ts', files, env)
  const first = await walk('Journeys', asked(journeys))
  const again = isEnding ? [] : first.filter(({ file, failures }) => file && failures.length)
  count(first.filter((file) => !again.includes(file)))
  if (!again.length) return
  // A busy machine can fail a journey. The second try has a browser, a service and data of its own: what the first one
  // left behind isn't in its way. It alone counts, and for whole files, whose journeys may build upon each other.
  const files = again.map(({ file }) => file)
  const second = await walk('Journeys that failed, once more', files)
  count(second)
  for (const { file, failures } of again) {
    const now = second.find((one) => one.file === file)
    if (now) mishaps.push(...failures.filter(({ name }) => !now.failures.some((failure) => failure.name === name)))
  }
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
  if (tests.length && !isEnding) count(await runTests('Service and client', 'vitest.config.ts', asked(tests)))
}

/** The files of a kind that were asked for. */
function findFiles(folders, kind) {
  const isAskedFor = (file) => !names.length || names.some((name) => file.toLowerCase().includes(name.toLowerCase()))
  return folders
    .flatMap((folder) => readdirSync(join(project, folder), { recursive: true }).map((file) => join(folder, file)))
    .filter((file) => kind.test(file) && isAskedFor(file))
}

/** What vitest is told to run; nothing stands for all. */
function asked(files) {
  return names.length ? files : []
}

function runTool(title, name, args, env) {
  console.log(`\n— ${title}`)
  const running = spawn(tool(name), args, {
    cwd: project,
    stdio: ['inherit', 'pipe', 'pipe'],
    env: { ...process.env, ...(process.stdout.isTTY && { FORCE_COLOR: '1' }), ...env },
    shell: process.platform === 'win32',
  })
  // Journeys wait for pages as people do; all else takes what they leave of the processors. With the lowest priority it
  // would stand still beside a busy program.
  if (!env && running.pid) setPriority(running.pid, Math.max(getPriority(), constants.priority.PRIORITY_BELOW_NORMAL))
  running.stdout.pipe(process.stdout, { end: false })
  running.stderr.pipe(process.stderr, { end: false })
  return new Promise((resolve) => running.on('close', (code) => resolve(code === 0)))
}

function count(files) {
  for (const file of files) {
    passed += file.passed
    failed += file.failures.length
  }
}

/** Runs tests and answers for each file how many passed, and what failed. */
async function runTests(title, config, files, env) {
  const report = join(own, `${title}.json`)
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${report}`]
  const chosen = files.map((file) => resolve(project, file))
  const isGood = await runTool(title, 'vitest', ['run', '--config', config, ...reporters, ...chosen], env)
  const results = existsSync(report) ? JSON.parse(readFileSync(report, 'utf8')).testResults.map(readResult) : []
  // Errors outside all tests stand in no report.
  const isTold = isGood || results.some(({ failures }) => failures.length)
  return isTold ? results : [...results, { passed: 0, failures: [{ name: title, why: 'An error outside all tests.' }] }]
}

function readResult({ name: file, status, message, assertionResults }) {
  const place = relative(project, file)
  const failures = assertionResults
    .filter((test) => test.status === 'failed')
    .map((test) => ({
      name: `${place}: ${test.fullName}`,
      why: test.failureMessages
        .join('\n')
        .replace(/\n {4}at .*/g, '')
        .trim(),
    }))
  // What all tests of a file share may fail, too, and then they are skipped.
  if (message || (status === 'failed' && !failures.length)) failures.push({ name: place, why: message })
  return { file, passed: assertionResults.filter((test) => test.status === 'passed').length, failures }
}
