import { action, type Right, type } from '../action.ts'
import type { DataReply } from '../replies.ts'
import { selectRequest } from '../selectRequest.ts'

/** Records to choose from in the search of reports: number, code and name of those that the typed text is found in. */
const lookUp = (entity: string, code: string, right: Right) =>
  action({
    method: 'GET',
    path: `/api/${entity}/Search/Code/:${code}`,
    right,
    input: { ...selectRequest, [code]: 'text?' },
    reply: type<DataReply<Record<string, unknown>>>(),
  })

const ofSalesmen = {
  routes: ['Sales', 'Order'].flatMap((kind) =>
    ['Today', 'Weekly', 'Monthly', 'Yearly'].map((period) => `/Reports/${kind}/Salesman/${period}`),
  ),
}

export const ReportStore = { getRow: lookUp('Store', 'st_code', 'signedIn') }
export const ReportDebtor = { getRow: lookUp('Debtor', 'dbtr_code', ofSalesmen) }
export const ReportProduct = { getList: lookUp('Product', 'prdt_code', ofSalesmen) }
