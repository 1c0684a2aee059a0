// `npm run bench`: prints the figures that the project holds itself to.
import { join } from 'node:path'
import { buildClient, buildService, installPackages, project, run } from './prepare.mjs'

installPackages()
buildService()
buildClient()
run(process.execPath, [join(project, 'build', 'bench', 'run.js')])
