// `npm run backup <folder>` and `npm run restore <folder>`.
import { join } from 'node:path'
import { buildService, installPackages, project, run } from './prepare.mjs'

installPackages()
buildService()
run(process.execPath, [join(project, 'build', 'service', 'backup.js'), ...process.argv.slice(2)])
