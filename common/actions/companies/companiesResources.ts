import { CompanyRegistration, ExtendedCompany, SupportResource } from './companyRegistration.ts'

export const companiesResources = {
  CompanyRegistration,
  ExtendedCompany,
  SupportResource,
}
