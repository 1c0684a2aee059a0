import { areas } from './areas/areas.ts'
import { openCompanies } from './areas/companies/companies.ts'
import type { Service } from './core/call.ts'
import { openSecretKey } from './core/secretKey.ts'
import type { Settings } from './core/settings.ts'
import type { Database } from './database/database.ts'
import { installRules } from './entities/rules.ts'
import { createMessenger } from './core/messenger.ts'

/** Puts together what lives as long as the service, and hands the entities the areas' saving rules. */
export async function createService(settings: Settings, database: Database): Promise<Service> {
  installRules(areas.map(({ rules = {} }) => rules))
  return {
    settings,
    database,
    companies: await openCompanies(database, settings.demo),
    secretKey: await openSecretKey(settings.dataDir),
    messenger: createMessenger(settings),
  }
}
