import { openCompanies } from './accounts/companies.ts'
import type { Service } from './core/call.ts'
import { openSecretKey } from './core/secretKey.ts'
import type { Settings } from './core/settings.ts'
import type { Database } from './database/database.ts'
import { createMessenger } from './messages/messenger.ts'

/** Puts together what lives as long as the service. */
export const createService = async (settings: Settings, database: Database): Promise<Service> => ({
  settings,
  database,
  companies: await openCompanies(database, settings.demo),
  secretKey: await openSecretKey(settings.dataDir),
  messenger: createMessenger(settings),
})
