import { join } from 'node:path'
import { setFlagsFromString } from 'node:v8'
import { checkDictionary } from '../common/dictionary/checkDictionary.ts'
import { tables } from '../common/dictionary/dictionary.ts'
import { sendKept } from './areas/access/sendKept.ts'
import { keepComparingFaces } from './areas/hranalytics/keepComparingFaces.ts'
import { logFault } from './core/logFault.ts'
import { defaultDemoPassword, findMistakes, isLocal, readSettings } from './core/settings.ts'
import { createService } from './createService.ts'
import { openDatabase } from './database/openDatabase.ts'
import { addDemoCompanies } from './demo/addDemoCompanies.ts'
import { applyDemoPassword } from './demo/access/applyDemoPassword.ts'
import { addReportServer, setUpReportServer } from './demo/dashboard/reportServer.ts'
import { runTimedJobs } from './runTimedJobs.ts'
import { createServer } from './wire/createServer.ts'

// Garbage else grows to three times what is in use before it is collected, and the service keeps that memory.
setFlagsFromString('--heap-growing-percent=50')
// This process has read it. The database and the comparing of faces are faster without.
delete process.env.GLIBC_TUNABLES

/** Ends the start with a sentence instead of a stack trace. */
function refuse(reason: string): never {
  console.error(reason)
  process.exit(1)
}

const settings = readSettings()
const faults = [...findMistakes(settings), ...checkDictionary(tables)]
if (faults.length) refuse(faults.join('\n'))
if (settings.demo && !isLocal(settings) && settings.demoPassword === defaultDemoPassword) {
  refuse(
    'The demo companies have a password that everyone knows. Set DEMO=0 or a DEMO_PASSWORD of your own to be reached from beyond this machine.',
  )
}

const { database, place, close } = await openDatabase(settings, {
  onLost(reason) {
    logFault('The service ends, since it has lost its database', reason)
    process.exit(1)
  },
}).catch((error: Error) => refuse(error.message))
console.log(`Database: ${place}`)
let server: Awaited<ReturnType<typeof createServer>> | undefined
let isStopping = false
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => void stop())

await start().catch(async (error: NodeJS.ErrnoException) => {
  if (isStopping) return // what was under way found the database closed
  await close()
  if (error.code === 'EADDRINUSE') refuse(`Port ${settings.port} is taken. Set PORT to another one.`)
  // Refusals of the system and of the database say what to do; only a fault of our own needs its place.
  refuse(error.code || error.constructor === Error ? error.message : error.stack!)
})

async function start() {
  const service = await createService(settings, database)
  if (settings.demo)
    await database.alone('demo', async () => {
      await addDemoCompanies(service)
      await applyDemoPassword(service)
      await setUpReportServer(service)
    })
  server = await createServer(service, join(import.meta.dirname, '..', '..', 'dist'))
  if (settings.demo) addReportServer(server, service)
  await server.listen({ port: settings.port, host: settings.host })
  void runTimedJobs(service)
  void sendKept(service)
  setInterval(runTimedJobs, 3_600_000, service).unref()
  setInterval(sendKept, 60_000, service).unref()
  keepComparingFaces(service)
  if (!service.companies.list().length) console.log(tellFirstStep())
  console.log(`KestrovaERP answers at ${settings.publicUrl}`)
  if (settings.demo)
    console.log(
      `Sign in: company "Kestrova Trading", user admin, password ${settings.demoPassword === defaultDemoPassword ? defaultDemoPassword : 'as in DEMO_PASSWORD'}`,
    )
}

function tellFirstStep(): string {
  if (!settings.registration) return 'There is no company yet, and REGISTRATION=0 lets none register.'
  const mail = settings.smtpUrl ? '' : `; its mail is written to ${join(settings.dataDir, 'outbox')}`
  return `There is no company yet. Register the first at ${settings.publicUrl}/#/CompanyRegistration${mail}`
}

/** Answers the requests under way, then ends. Whoever is still sending after ten seconds is cut off. */
async function stop() {
  if (isStopping) return
  isStopping = true
  setTimeout(() => server?.server.closeAllConnections(), 10_000)
  await server?.close()
  await close()
  process.exit(0)
}
