import { tableOf } from '../../common/dictionary/dictionary.ts'
import { addCompany } from '../accounts/companies.ts'
import { asService, equipCompany } from '../accounts/equipCompany.ts'
import { hashPassword } from '../accounts/passwords.ts'
import type { Call, Service } from '../core/call.ts'
import { sql } from '../database/sql.ts'
import { insert } from '../entities/save.ts'

const users = [
  ['admin', 'Aminah Rahman', 'Administrator'],
  ['sales', 'Wei Jian Tan', 'Sales'],
  ['cashier', 'Siti Nurhaliza Ismail', 'Cashier'],
  ['accounts', 'Kavitha Raman', 'Accounts'],
  ['hr', 'Somchai Boonmee', 'Human Resource'],
  ['staff', 'Mei Ling Wong', 'Staff'],
  ['reader', 'Daniel Fernandez', 'Reader'],
] as const

/** Makes the two demo companies on the first start. */
export async function addDemoCompanies(service: Service): Promise<void> {
  if (service.companies.list('DEMO').length) return
  const password = await hashPassword(service.settings.demoPassword)
  for (const name of ['Kestrova Trading', 'Kestrova Retail']) {
    const company = await addCompany(service.database, service.companies, { custId: 'DEMO', name, timeZone: 'Asia/Kuala_Lumpur', isPublic: true })
    await equipCompany(service, company)
    await asService(service, company, (call) => addUsers(call, password))
  }
}

async function addUsers(call: Call, password: string) {
  for (const [login, name, role] of users) {
    const found = await call.db.row<{ role_no: number }>(sql`select role_no from rolemst where role_name1 = ${role}`)
    await insert(call, tableOf('User')!, {
      user_login: login, user_login_name: name, user_email: `${login}@kestrova.example`, user_email_confirm: 1, user_roles: String(found!.role_no), user_password: password,
    })
  }
}
