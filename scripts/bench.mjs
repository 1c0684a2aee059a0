// `npm run bench`: prints the figures that the project holds itself to.
import { join } from 'node:path'
import { findChromium } from './findChromium.mjs'
import { buildClient, buildService, installPackages, project, run } from './prepare.mjs'

installPackages()
buildService()
buildClient()
const chromium = findChromium()
if (!chromium) process.exit(1)
run(process.execPath, [join(project, 'build', 'bench', 'run.js'), ...process.argv.slice(2)], {
  env: { ...process.env, CHROMIUM: chromium },
})
