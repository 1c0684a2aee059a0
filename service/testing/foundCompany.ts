import { tableOf } from '../../common/dictionary/dictionary.ts'
import { hashPassword } from '../areas/access/passwords.ts'
import { beginCompany, finishCompany } from '../areas/companies/companies.ts'
import { asService } from '../areas/companies/equipCompany.ts'
import { sql } from '../database/sql.ts'
import { insert } from '../entities/save.ts'
import type { Caller, TestService } from './openTestService.ts'

/** Of its administrator, "admin". */
export const firstPassword = 'first-password'

/** Makes a company as a registration does, without anything of the demo. Answers its administrator. */
export async function foundCompany(test: TestService, name: string): Promise<Caller> {
  const { service, anyone } = test
  const company = await beginCompany(service, { custId: name, name, timeZone: 'Asia/Kuala_Lumpur', isPublic: false })
  await asService(service, company, async (call) => {
    const role = await call.db.row(sql`select role_no::text from rolemst where role_name1 = 'Administrator'`)
    const user = await insert(call, tableOf('User')!, {
      user_login: 'admin',
      user_login_name: 'Administrator',
      user_email: 'owner@new.example',
      user_roles: role!.role_no,
    })
    await call.db.run(
      sql`update usermst set user_password = ${await hashPassword(firstPassword)} where user_no = ${user.user_no}`,
    )
  })
  await finishCompany(service, company)
  const client = { grant_type: 'client_credentials', client_id: company.id, client_secret: `admin:${firstPassword}` }
  const { body } = await anyone.post('/oauth/token', client)
  return test.callerOf(company.id, body.access_token)
}
