import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { dirname, join, relative } from 'node:path'
import { fileURLToPath } from 'node:url'

/** The project's own folder. */
export const project = dirname(dirname(fileURLToPath(import.meta.url)))

/** Runs a command and ends this one when it fails. */
export function run(command, args, options = {}) {
  const done = spawnSync(command, args, {
    cwd: project,
    stdio: 'inherit',
    shell: process.platform === 'win32',
    ...options,
  })
  if (done.status !== 0) process.exit(done.status ?? 1)
}

/** Path of a tool that the project's packages bring. */
export const tool = (name) => join(project, 'node_modules', '.bin', name)

const lockFile = join(project, 'package-lock.json')

/** Installs the packages when they are missing or the lock file has changed. */
export function installPackages() {
  doOnce('packages', [lockFile], [join(project, 'node_modules')], () => {
    console.log('Installing packages …')
    run('npm', ['ci', '--no-fund', '--no-audit', '--loglevel=error'])
  })
}

/** Runs after every installation, so that nothing is installed again after a user's own `npm ci`. */
export const notePackages = () => note('packages', printOf([lockFile]))

/** Compiles the service when its sources have changed. */
export function buildService() {
  doOnce(
    'service',
    sources('common', 'service', 'bench', 'scripts', 'tsconfig.json', 'tsconfig.service.json'),
    // The client would be built without its list of records, and say of each form that there is no such record.
    [join(project, 'build'), join(project, 'client', 'generated')],
    () => {
      rmSync(join(project, 'build'), { recursive: true, force: true })
      run(tool('tsc'), ['-p', 'tsconfig.service.json'])
      run(process.execPath, ['build/scripts/generate.js'])
    },
  )
}

/** Builds the client when its sources have changed. */
export function buildClient() {
  doOnce('client', sources('common', 'client', 'scripts', 'vite.config.ts'), [join(project, 'dist')], () => {
    console.log('Building the client …')
    // The maker of the service worker never clears its temporary folder away.
    const temp = join(project, '.cache', 'temp')
    mkdirSync(temp, { recursive: true })
    run(tool('vite'), ['build', '--logLevel', 'warn'], { env: { ...process.env, TMPDIR: temp, TEMP: temp } })
    rmSync(temp, { recursive: true })
  })
}

/** Lets one process of this checkout at a time install and build; the others wait for it. */
export async function alone(work) {
  const lock = join(project, '.cache', 'building')
  mkdirSync(dirname(lock), { recursive: true })
  while (!take(lock)) await new Promise((resolve) => setTimeout(resolve, 200))
  try {
    return work()
  } finally {
    rmSync(lock)
  }
}

/** A lock that a process left behind when it ended is cleared away. */
function take(lock) {
  try {
    writeFileSync(lock, String(process.pid), { flag: 'wx' })
    return true
  } catch (failure) {
    if (failure.code !== 'EEXIST') throw failure
  }
  try {
    process.kill(Number(readFileSync(lock, 'utf8')) || process.pid, 0)
  } catch (failure) {
    if (failure.code === 'ESRCH') rmSync(lock, { force: true })
  }
  return false
}

/**
 * Does a step only when one of its results is missing or the files that it stands on have changed since. A project that
 * was moved or copied whole needs nothing anew, unless it came to another kind of machine.
 */
function doOnce(step, files, results, work) {
  const mark = markOf(step)
  const print = printOf(files)
  if (results.every(existsSync) && existsSync(mark) && readFileSync(mark, 'utf8') === print) return
  work()
  note(step, print)
}

function note(step, print) {
  const mark = markOf(step)
  mkdirSync(dirname(mark), { recursive: true })
  writeFileSync(mark, print)
}

const markOf = (step) => join(project, 'node_modules', '.cache', 'kestrova', step)

function printOf(files) {
  const hash = createHash('sha256').update(process.platform + process.arch)
  for (const file of files) hash.update(relative(project, file)).update(readFileSync(file))
  return hash.digest('hex')
}

function sources(...entries) {
  return entries.flatMap((entry) => {
    const path = join(project, entry)
    if (!statSync(path).isDirectory()) return [path]
    return readdirSync(path, { recursive: true, withFileTypes: true })
      .filter((file) => file.isFile() && !file.name.includes('.test.'))
      .map((file) => join(file.parentPath, file.name))
  })
}
