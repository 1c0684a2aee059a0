import { measureMasterData } from './masterData.ts'
import { printFigure } from './measure.ts'
import { measureOrders } from './orders.ts'
import { measureReports } from './reports.ts'
import { startService } from './startService.ts'

const service = await startService()
let isKept = true
const print = (figures: Parameters<typeof printFigure>[0][]) => {
  for (const figure of figures) isKept = printFigure(figure) && isKept
}
try {
  print(await measureOrders(service))
  print(await measureMasterData(service))
  print(await measureReports(service))
  print([{ name: 'Memory of the service', value: await service.memory(), unit: 'MB', limit: { most: 200 } }])
} finally {
  await service.stop()
}
process.exitCode = isKept ? 0 : 1
