import type { ExtendedCompany } from '../../../common/actions/companies/companyRegistration.ts'
import type { Company, Handlers, Service } from '../../core/call.ts'

export const companyHandlers: Handlers<typeof ExtendedCompany> = {
  getQRUrl: async ({ service, session }) => ({ qrUrl: loginCodePath(service, session.company) }),

  async selectCompany({ service }) {
    const offered = service.companies.list().filter(({ isPublic }) => isPublic)
    // A customer goes by the name of his first company, as in the picture.
    const first = offered.filter(({ custId }, at) => offered.findIndex((one) => one.custId === custId) === at)
    return first.map(({ custId, name }) => ({
      comp_custid: custId,
      comp_name: name,
      comp_picture: `pictures/company/${encodeURIComponent(custId)}.svg`,
    }))
  },
}

/** The picture opens without a session, so its path carries a mark that only the service can make. */
export const loginCodePath = (service: Service, company: Company): string =>
  `pictures/login/${company.id}/${service.secretKey.sign(`login ${company.id}`)}.png`

/** What a phone reads: customer id and server address. */
export const loginCodeText = (service: Service, company: Company): string =>
  `KestrovaERP://Login/code/${company.custId}/${Buffer.from(service.settings.publicUrl).toString('base64')}`
