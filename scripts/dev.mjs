// `npm run dev`: the service starts again and the client reloads when their sources change.
import { spawn } from 'node:child_process'
import { buildService, installPackages, project, tool } from './prepare.mjs'

installPackages()
// The watchers below need a finished build, since Node starts build/service/start.js at once.
buildService()
const port = process.env.PORT ?? '8080'
/**
 * One above the service's port: 8081 when neither is set.
 */
const clientPort = process.env.CLIENT_PORT ?? String(Number(port) + 1)
const env = {
  ...process.env,
  PORT: port,
  CLIENT_PORT: clientPort,
  PUBLIC_URL: process.env.PUBLIC_URL ?? `http://127.0.0.1:${clientPort}`,
  SERVICE_URL: `http://127.0.0.1:${port}`,
}
const start = (command, args) =>
  spawn(command, args, { cwd: project, env, stdio: 'inherit', shell: process.platform === 'win32' })
/**
 * The compiler rewrites the build folder, and Node's own watch then restarts the service from it.
 */
const children = [
  start(tool('tsc'), ['-p', 'tsconfig.service.json', '--watch', '--preserveWatchOutput']),
  start(process.execPath, ['--watch', '--enable-source-maps', 'build/service/start.js']),
  start(tool('vite'), ['--host', '127.0.0.1']),
]
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => children.forEach((child) => child.kill(signal)))
// When one ends, the others are stopped too, so no half of the set keeps running.
for (const child of children) child.on('exit', () => children.forEach((other) => other.kill()))
