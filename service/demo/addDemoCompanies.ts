import { addCompany } from '../accounts/companies.ts'
import type { Service } from '../core/call.ts'

/** Makes the two demo companies on the first start. */
export async function addDemoCompanies(service: Service): Promise<void> {
  if (service.companies.list('DEMO').length) return
  for (const name of ['Kestrova Trading', 'Kestrova Retail']) {
    await addCompany(service.database, service.companies, { custId: 'DEMO', name, timeZone: 'Asia/Kuala_Lumpur', isPublic: true })
  }
}
