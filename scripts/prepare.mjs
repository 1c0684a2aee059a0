import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'

/** The project's own folder. */
export const project = dirname(dirname(fileURLToPath(import.meta.url)))

/** Runs a command and ends this one when it fails. */
export function run(command, args, options = {}) {
  const done = spawnSync(command, args, { cwd: project, stdio: 'inherit', shell: process.platform === 'win32', ...options })
  if (done.status !== 0) process.exit(done.status ?? 1)
}

/** Path of a tool that the project's packages bring. */
export const tool = (name) => join(project, 'node_modules', '.bin', name)

/** Installs the packages when they are missing or the lock file has changed. */
export function installPackages() {
  doOnce('packages', [join(project, 'package-lock.json')], join(project, 'node_modules'), () => {
    console.log('Installing packages …')
    run('npm', ['ci', '--no-fund', '--no-audit', '--loglevel=error'])
  })
}

/** Compiles the service when its sources have changed. */
export function buildService() {
  doOnce('service', sources('common', 'service', 'bench', 'tsconfig.json', 'tsconfig.service.json'), join(project, 'build'), () => {
    run(tool('tsc'), ['-p', 'tsconfig.service.json'])
    run(process.execPath, ['build/service/build/generate.js'])
  })
}

/** Builds the client when its sources have changed. */
export function buildClient() {
  doOnce('client', sources('common', 'client', 'vite.config.ts'), join(project, 'dist'), () => {
    console.log('Building the client …')
    run(tool('vite'), ['build', '--logLevel', 'warn'])
  })
}

/** Does a step only when its result is missing or the files that it stands on have changed since. */
function doOnce(step, files, result, work) {
  const hash = createHash('sha256')
  for (const file of files) {
    hash.update(file).update(readFileSync(file))
  }
  const print = hash.digest('hex')
  const mark = join(project, 'node_modules', '.cache', 'kestrova', step)
  if (existsSync(result) && existsSync(mark) && readFileSync(mark, 'utf8') === print) return
  work()
  mkdirSync(dirname(mark), { recursive: true })
  writeFileSync(mark, print)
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
