import { randomInt } from 'node:crypto'
import type { CompanyRegistration } from '../../../common/actions/companies/companyRegistration.ts'
import { tableOf } from '../../../common/dictionary/dictionary.ts'
import { isEmailAddress } from '../../../common/rules/isEmailAddress.ts'
import { businessNameLength } from '../../../common/rules/usualLength.ts'
import { badRequest, forbidden } from '../../core/appError.ts'
import type { Company, Handlers, Service } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { insert } from '../../entities/save.ts'
import type { Language } from '../../core/mailTexts.ts'
import { networkOf } from '../../core/networkOf.ts'
import { abandonCompany, beginCompany, finishCompany } from './companies.ts'
import { asService } from './equipCompany.ts'
import { findTimeZone } from './findTimeZone.ts'
import { keepsPace } from '../access/keepsPace.ts'
import { type Fate, keptMail } from '../access/keepMessages.ts'
import { type Account, sendLink } from '../access/links.ts'
import { isLocal } from '../../core/settings.ts'

/** Where the companies of a country's server lie. */
const timeZones: Readonly<Record<string, string>> = { KL: 'Asia/Kuala_Lumpur', TH: 'Asia/Bangkok' }
const ownServer = 'INTRA'

const unfit = (field: string) => badRequest('{{fields}} has a value that can not be stored.', [field])

export const registrationHandlers: Handlers<typeof CompanyRegistration> = {
  async create(
    { service, address, language },
    { company: businessName, email: sentEmail, region, timeZone: toldZone },
  ) {
    if (!service.settings.registration) throw forbidden('Registration is closed on this server.')
    const name = businessName.trim()
    const email = sentEmail.trim()
    if (!name || name.length > businessNameLength) throw unfit('company')
    if (!isEmailAddress(email)) throw unfit('email')
    if (region !== ownServer && !Object.hasOwn(timeZones, region)) throw unfit('region')
    // A company is a whole schema, so no stranger makes hundreds.
    if (!isLocal(service.settings) && !keepsPace(`register from ${networkOf(address)}`, 5))
      throw badRequest('Too many companies were registered from here. Please try again in an hour.')
    const timeZone = timeZones[region] ?? (await findOwnZone(service, toldZone, language))
    // Whoever sends it again meanwhile waits, and then gets another mail.
    const fate = await service.database.alone(`registration by ${email.toLowerCase()}`, () =>
      register(service, name, email, timeZone, language),
    )
    return fate === 'sent' ? { result: true } : { result: true, message: keptMail }
  },
}

/** A business with a server of its own lies where its browser does; one that doesn't tell speaks a language at least. */
const findOwnZone = async (
  { database }: Service,
  toldZone: string | null | undefined,
  language: Language,
): Promise<string> =>
  (toldZone && (await findTimeZone(database, toldZone))) || timeZones[language === 'th' ? 'TH' : 'KL']!

async function register(
  service: Service,
  name: string,
  email: string,
  timeZone: string,
  language: Language,
): Promise<Fate> {
  const waiting = await findWaiting(service, name, email, timeZone)
  if (waiting) {
    const { company, user } = waiting
    return asService(service, company, (call) => sendLink({ ...call, language }, 'activation', company, user))
  }
  const custId = makeCustomerId(service, name)
  const company = await beginCompany(service, { custId, name, timeZone, isPublic: false }, language)
  let fate: Fate
  try {
    fate = await addAdministrator(service, company, email, language)
  } catch (error) {
    await abandonCompany(service.database, company)
    throw error
  }
  await finishCompany(service, company)
  return fate
}

/**
 * Whoever registers a business again before he has entered it has lost the answer or the mail: he needs another mail,
 * not another company.
 */
async function findWaiting({ database, companies }: Service, name: string, email: string, timeZone: string) {
  for (const company of companies.list().filter((one) => one.name === name && one.timeZone === timeZone)) {
    const user = await database.transaction(company.schema, (db) =>
      db.row<Account>(sql`
        select user_no, user_login, user_login_name, user_email from usermst
        where lower(user_email) = lower(${email}) and not exists (select from usermst where user_password is not null)`),
    )
    if (user) return { company, user }
  }
  return undefined
}

/** Makes the first user and mails him the link to his password. */
const addAdministrator = (service: Service, company: Company, email: string, language: Language) =>
  asService(service, company, async (call) => {
    const role = await call.db.row<{ role_no: number }>(
      sql`select role_no from rolemst where 'Administrator' in (role_name1, role_name2)`,
    )
    const user = await insert(call, tableOf('User')!, {
      user_login: 'admin',
      user_login_name: 'Administrator',
      user_email: email,
      user_roles: String(role!.role_no),
    })
    // Without this mail nobody could ever enter the company.
    return sendLink({ ...call, language }, 'activation', company, user as Account)
  })

/** Customer id that people can type: letters of the name and four digits. */
function makeCustomerId(service: Service, name: string): string {
  const letters =
    name
      .toUpperCase()
      .replace(/[^A-Z]/g, '')
      .slice(0, 6) || 'FIRM'
  const id = letters + randomInt(1000, 10_000)
  return service.companies.list(id).length ? makeCustomerId(service, name) : id
}
