import { action, type } from '../action.ts'
import type { DataReply } from '../replies.ts'
import { selectRequest } from '../selectRequest.ts'

export const ExtendedTaxGroup = {
  getVatOptions: action({
    method: 'GET',
    path: '/api/vatOptions/TaxGroup',
    right: 'signedIn',
    input: { ...selectRequest, vat_name1: 'text?' },
    reply: type<DataReply<{ vat_no: number; vat_rate: number; vat_name1: string }>>(),
  }),
}
