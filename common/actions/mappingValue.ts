import { action, type } from './action.ts'
import type { DataReply } from './replies.ts'
import { selectRequest } from './selectRequest.ts'

export interface StoreOption {
  st_no: number
  st_code: string
  st_name1: string
  /** Tour guide that the store is mapped to. */
  tg_no: number | null
}

const options = { method: 'GET', right: 'signedIn', input: { ...selectRequest, st_code: 'text?' }, reply: type<DataReply<StoreOption>>() } as const

export const ExtendedMappingValue = {
  /** Stores that the user may see. */
  getUserStoreMapping: action({ ...options, path: '/api/MappingValue/Store' }),
  /** Stores with a debtor of their own. */
  getStoreDebtorMapping: action({ ...options, path: '/api/MappingValue/DebtorStore' }),
  /** Stores that are point-of-sale outlets. */
  getPOSoutletMapping: action({ ...options, path: '/api/MappingValue/posoutletmapping' }),
}
