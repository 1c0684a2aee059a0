/*
 * Builds the service in a fixed order: rules, system tables and key, news, companies, upgrades. A
 * step that fails rejects the whole, so no half-built service is handed out.
 */
import { areas } from './areas/areas.ts'
import { openCompanies } from './areas/companies/companies.ts'
import type { Service } from './core/call.ts'
import { openSecretKey } from './core/secretKey.ts'
import type { Settings } from './core/settings.ts'
import type { Database } from './database/database.ts'
import { installRules } from './entities/rules.ts'
import { createMessenger } from './core/messenger.ts'
import { followSessions } from './areas/access/sessions.ts'
import { updateSystemTables } from './areas/companies/updateSystemTables.ts'
import { upgradeWhenUsed } from './areas/companies/upgradeCompany.ts'

/** Puts together what lives as long as the service, and hands the entities the areas' saving rules. */
export async function createService(settings: Settings, database: Database): Promise<Service> {
  installRules(areas.map(({ rules = {} }) => rules))
  // Services that start together on one database take turns here, and the key is opened only once
  // the tables are up to date.
  const secretKey = await database.alone('set-up', async () => {
    await updateSystemTables(database)
    return openSecretKey(settings.dataDir)
  })
  // News is not repeated for a late hearer, so this comes before listening, and listening before
  // the companies are opened.
  followSessions(database.news)
  await database.news.listen()
  const companies = await openCompanies(database, settings.demo)
  const service = { settings, database, companies, secretKey, messenger: createMessenger(settings) }
  await upgradeWhenUsed(service)
  return service
}
