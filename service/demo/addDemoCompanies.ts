import { tableOf } from '../../common/dictionary/dictionary.ts'
import { beginCompany, finishCompany, removeUnfinished } from '../areas/companies/companies.ts'
import { asService } from '../areas/companies/equipCompany.ts'
import { hashPassword } from '../areas/access/passwords.ts'
import type { Call, Company, Service } from '../core/call.ts'
import { sql } from '../database/sql.ts'
import { change } from '../entities/save.ts'
import { storeRecords } from '../entities/storeRecords.ts'
import { todayIn } from '../../common/rules/businessDays.ts'
import { addAdministration } from './admin/addAdministration.ts'
import { addBranchManagerRole, addWarnings } from './hranalytics/addOversight.ts'
import { giveReportServer } from './dashboard/reportServer.ts'
import { addMessages } from './notifications/addMessages.ts'
import { addSessions } from './pos/addSessions.ts'
import { addTours } from './reports/addTours.ts'
import { addWaiting } from './sales/addWaiting.ts'
import { addDocuments } from './sales/documents.ts'
import { type Profile, profiles } from './profiles.ts'
import { assignmentRecords, employees } from './masterdata/employees.ts'
import { addBooks } from './accounting/addBooks.ts'
import { financeRecords } from './accounting/finance.ts'
import { officeRecords } from './masterdata/office.ts'
import { organisationRecords } from './masterdata/organisation.ts'
import { partyRecords } from './masterdata/parties.ts'
import { productRecords } from './masterdata/products.ts'
import { addClocks } from './attendance/clocks/addClocks.ts'
import { addPlans } from './attendance/addPlans.ts'
import { addRequests } from './approval/addRequests.ts'
import { addSignOffs } from './approval/addSignOffs.ts'
import { leaveRecords } from './approval/leaveRecords.ts'
import { userRecords } from './access/users.ts'
import { workTimeRecords } from './attendance/workTime.ts'
import { storeOpeningStock } from './sales/storeOpeningStock.ts'

/** Makes the two demo companies on the first start. `share` thins out their past, for tests. */
export async function addDemoCompanies(service: Service, share = 1): Promise<void> {
  await removeUnfinished(service.database, 'DEMO')
  await service.companies.reload()
  // Somebody may have renamed them since.
  const made = await service.database.rows<{ name: string }>(
    sql`select founded_as as name from kestrova.companies where cust_id = 'DEMO'`,
  )
  const missing = profiles.filter(({ name }) => !made.some((company) => company.name === name))
  if (!missing.length) return
  const password = hashPassword(service.settings.demoPassword)
  // Each is filled while the next one's tables are made.
  const filled: Promise<void>[] = []
  for (const profile of missing) {
    const company = await beginCompany(service, {
      custId: 'DEMO',
      name: profile.name,
      timeZone: 'Asia/Kuala_Lumpur',
      isPublic: true,
    })
    filled.push(fill(service, company, profile, password, share))
  }
  await Promise.all(filled)
}

async function fill(service: Service, company: Company, profile: Profile, password: Promise<string>, share: number) {
  const hash = await password
  await asService(service, company, async (call) => {
    await addRecords(call, profile, hash)
    const today = todayIn(company.timeZone)
    await addClocks(call, today, share)
    await addSignOffs(call, today)
    await addWarnings(call, today)
    await addDocuments(call, profile.business, today, share)
    await addSessions(call)
    await addBooks(call.db, today)
    if (profile.business.tillBills) await addTours(call, today)
    await addWaiting(call, today)
    await addMessages(call, today)
    if (profile.hasReportServer) await giveReportServer(call)
    await addAdministration(call, profile === profiles[0])
  })
  await finishCompany(service, company)
}

async function addRecords(call: Call, profile: Profile, password: string) {
  const today = todayIn(call.session.company.timeZone)
  await change(call, tableOf('Company')!, { comp_id: 1 }, profile.own)
  for (const [setting, value] of Object.entries(profile.settings)) {
    await call.db.run(sql`update global_setting set glob_var_value = ${value} where glob_name = ${setting}`)
  }
  await addBranchManagerRole(call)
  await storeRecords(call, [
    productRecords(),
    partyRecords(today, profile.tillTax),
    organisationRecords,
    workTimeRecords(today),
    { Employee: employees(today) },
    assignmentRecords(today),
    leaveRecords(today),
    financeRecords(today),
    officeRecords,
    ...profile.records,
    userRecords(password),
  ])
  await call.db.run(
    sql`update thp_department set dept_managerid = (select emp_id from thp_employee where emp_deptid = dept_id
      order by emp_code limit 1)`,
  )
  // Documents deliver from the main store and are counted there.
  await call.db.run(
    sql`update bill_control set bilctrl_store = (select min(st_no) from storemst) where bilctrl_doc <> 'TMP'`,
  )
  await storeOpeningStock(call, today)
  await addPlans(call, today)
  await addRequests(call, today)
}
