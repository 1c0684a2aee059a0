import { availableParallelism, loadavg } from 'node:os'
import { setTimeout as pause } from 'node:timers/promises'
import { measureAccounting } from './accounting.ts'
import { measureHeavyWork } from './heavyWork.ts'
import { measureAnalyses } from './hranalytics.ts'
import { measureClocks } from './attendance.ts'
import { measureApprovals } from './approval.ts'
import { measureAdministration } from './admin.ts'
import { measureClient, measureLine } from './client.ts'
import { measureDemoBooks } from './demoBooks.ts'
import { measureDevice } from './device.ts'
import { measureMasterData } from './masterdata.ts'
import { type Figure, printFigure } from './measure.ts'
import { measureTill } from './pos.ts'
import { measureOperations } from './operations.ts'
import { measureSales } from './sales.ts'
import { measureReports } from './periodreports.ts'
import { measureBillReports } from './reports.ts'
import { measureSchedules } from './schedules.ts'
import { startService, type BenchService } from './startService.ts'

const subjects: Readonly<Record<string, (service: BenchService) => Promise<Figure[]>>> = {
  // On the database as a first start leaves it.
  demo: measureDemoBooks,
  // While the database has nothing to tidy up.
  client: measureClient,
  line: measureLine,
  device: measureDevice,
  sales: measureSales,
  masterdata: measureMasterData,
  periodreports: measureReports,
  schedules: measureSchedules,
  attendance: measureClocks,
  hranalytics: measureAnalyses,
  approval: measureApprovals,
  accounting: measureAccounting,
  admin: measureAdministration,
  // Last of those that fill: their products and bills stay.
  reports: measureBillReports,
  pos: measureTill,
  operations: measureOperations,
  heavywork: measureHeavyWork,
  async service(service) {
    // Node keeps the room that heavy work took, and gives it back once it has collected no garbage for 100 seconds.
    await pause(120_000)
    return [
      { name: 'Memory that the service keeps', value: await service.memory(), unit: 'MB', limit: { most: 150 } },
      { name: 'Starting again until the first answer', value: await service.restart(), unit: 's', limit: { most: 3 } },
    ]
  },
}

// `npm run bench client service` measures these two alone.
const wanted = process.argv.length > 2 ? process.argv.slice(2) : Object.keys(subjects)
const service = await startService()
let isKept = true
try {
  for (const subject of wanted) {
    for (const figure of await subjects[subject]!(service)) isKept = printFigure(figure) && isKept
  }
  console.log(`The machine's load was ${loadavg()[1]!.toFixed(1)}, on ${availableParallelism()} processors.`)
} finally {
  await service.stop()
}
process.exitCode = isKept ? 0 : 1
