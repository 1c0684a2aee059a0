// `npm start`: sets up whatever is missing, then serves the client and the API from one address.
import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { buildClient, buildService, installPackages, project } from './prepare.mjs'

const parent = process.ppid
installPackages()
buildService()
buildClient()
// Left to itself, Linux's allocator keeps for good what each thread once needed for a picture or a large answer.
const GLIBC_TUNABLES = 'glibc.malloc.arena_max=2:glibc.malloc.mmap_threshold=131072'
const service = spawn(process.execPath, ['--enable-source-maps', join(project, 'build', 'service', 'start.js')], {
  stdio: 'inherit',
  env: { GLIBC_TUNABLES, ...process.env },
})
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => service.kill(signal))
// npm runs this in a shell, which passes no signal on: whoever ends `npm start` by its process id ends only that shell.
if (process.env.npm_lifecycle_event)
  setInterval(() => {
    if (process.ppid !== parent) service.kill('SIGTERM')
  }, 500).unref()
service.on('exit', (code) => process.exit(code ?? 1))
