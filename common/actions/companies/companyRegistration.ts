import { action, type } from '../action.ts'
import type { DataReply } from '../replies.ts'

export const CompanyRegistration = {
  /**
   * Makes a company with one administrator and mails him the link to his first password. On a server of its own, "INTRA",
   * it lies in the time zone of the browser.
   */
  create: action({
    method: 'PUT',
    path: '/public/api/CompanyRegistration/',
    right: 'public',
    input: { company: 'text', email: 'text', region: 'text', timeZone: 'text?' },
    /** `message` tells when the mail waits for its server. */
    reply: type<{ result: boolean; message?: string; error_description?: string }>(),
  }),
}

/** A company that everybody may choose at the sign-in. */
export interface PublicCompany {
  comp_custid: string
  comp_name: string
  /** Address of its picture. */
  comp_picture: string
}

export const ExtendedCompany = {
  /** Path of the company's login code, a picture that opens without a session but can't be guessed. */
  getQRUrl: action({
    method: 'GET',
    path: '/api/Company/GetQRUrl',
    right: { routes: ['/SetupUtilities/CompanyQR'] },
    reply: type<{ qrUrl: string }>(),
  }),
  selectCompany: action({
    method: 'GET',
    path: '/public/api/SelectCompany',
    list: true,
    right: 'public',
    input: { project: 'text?' },
    reply: type<PublicCompany[]>(),
  }),
}

/** The support console. Its access value goes with every call and runs out after 30 minutes without use. */
export const SupportResource = {
  /** The caller's address as this service sees it. */
  getAddress: action({
    method: 'GET',
    path: '/public/api/Support/Address',
    right: 'public',
    reply: type<{ ip: string }>(),
  }),
  login: action({
    method: 'POST',
    path: '/public/api/Support/Login',
    right: 'public',
    input: { supportUser: 'text', supportPasswd: 'exact', cip: 'text?' },
    reply: type<{ access: string }>(),
  }),
  construct: action({
    method: 'GET',
    path: '/public/api/Support/Session',
    right: 'public',
    input: { access: 'text?' },
    reply: type<{ result: boolean }>(),
  }),
  getClientSelectOptions: action({
    method: 'GET',
    path: '/public/api/Support/Clients/SelectOptions',
    right: 'public',
    input: { access: 'text?', search: 'text?', limit: 'integer?' },
    reply: type<DataReply<{ comp_custid: string; comp_name: string }>>(),
  }),
  upgrade: action({
    method: 'PUT',
    path: '/public/api/Support/Clients/Upgrade',
    right: 'public',
    input: { access: 'text?', custId: 'text' },
    reply: type<{ result: boolean }>(),
  }),
}
