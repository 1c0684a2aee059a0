// `npm start`: sets up whatever is missing, then serves the client and the API from one address.
import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { buildClient, buildService, installPackages, project } from './prepare.mjs'

installPackages()
buildService()
buildClient()
const service = spawn(process.execPath, ['--enable-source-maps', join(project, 'build', 'service', 'start.js')], {
  stdio: 'inherit',
})
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => service.kill(signal))
service.on('exit', (code) => process.exit(code ?? 1))
