import { companyRecords } from './store/companyRecords.ts'
import { deviceBackup } from './store/deviceBackup.ts'
import { menuRecords } from './store/menuRecords.ts'
import { screenRecords } from './store/screenRecords.ts'
import { sessionRecords } from './store/sessionRecords.ts'

/**
 * The only road to what the device keeps between runs. Reads of nothing answer null or undefined; a failing device
 * rejects.
 */
export const localDBService = {
  ...sessionRecords,
  ...companyRecords,
  ...menuRecords,
  ...screenRecords,
  ...deviceBackup,
}
