import { reportRoutes } from '../../routes/reportRoutes.ts'
import { action, type } from '../action.ts'
import type { DataReply } from '../replies.ts'
import { selectRequest } from '../selectRequest.ts'

/** Sales to tour groups; each level answers the fields that it sums by. */
export type TourRow = {
  transdate?: string
  agency?: string | null
  agnt_no?: number
  tourguide?: string | null
  tourguide_no?: number
  outlet?: string | null
  store_no?: number
  /** Worn by one group a day. */
  sticker?: string
  tour_id?: number
  tourcode?: string | null
  country?: string | null
  pax?: number | null
  /** Number of bills, and the reference of one. */
  billnum?: number
  bill?: string
  totalsales?: number
  sales?: number
}

const { agencySales, guideSales } = reportRoutes

/** Agency, outlet and guide are numbers, 0 standing for all. */
const fields = {
  datefrom: 'date',
  dateto: 'date',
  agency: 'integer',
  outlet: 'integer',
  tourguide: 'integer',
  sticker: 'text',
} as const

const level = (route: string, path: string) =>
  action({
    method: 'GET',
    path: `/api/BillHeader/${route.split('/').at(-1)}/${path}`,
    right: { routes: [route] },
    input: Object.fromEntries(Object.entries(fields).filter(([field]) => path.includes(`:${field}`))),
    reply: type<DataReply<TourRow>>(),
  })

/** Two roads from a summary of days to the groups of one day and on to their bills: by agency, and by outlet. */
export const ReportTourSales = {
  getTourAgencySales: level(agencySales, ':datefrom/:dateto/:agency/:tourguide'),
  getTourAgencySalesDetailHD: level(agencySales, 'Detail/HD/:datefrom/:agency/:tourguide'),
  getTourAgencySalesDetailDT: level(agencySales, 'Detail/DT/:datefrom/:agency/:tourguide'),
  getTourAgencySalesTransactionHD: level(agencySales, 'Transaction/HD/:datefrom/:agency/:tourguide/:sticker'),
  getTourAgencySalesTransactionDT: level(agencySales, 'Transaction/DT/:datefrom/:outlet/:agency/:tourguide/:sticker'),
  getTourGuideSales: level(guideSales, ':datefrom/:dateto/:outlet/:tourguide'),
  getTourGuideSalesDetailHD: level(guideSales, 'Detail/HD/:datefrom/:outlet/:tourguide'),
  getTourGuideSalesDetailDT: level(guideSales, 'Detail/DT/:datefrom/:outlet/:tourguide'),
  getTourGuideSalesTransactionHD: level(guideSales, 'Transaction/HD/:datefrom/:outlet/:sticker'),
  getTourGuideSalesTransactionDT: level(guideSales, 'Transaction/DT/:datefrom/:outlet/:sticker'),
}

/** What a summary can be narrowed to, and the company's day, which it begins with. */
export type TourChoices = DataReply<Record<string, unknown>> & { today: string }

/** The typed text comes as `user_login_name`, or for stores as `st_code`. */
const choices = (path: string, ...routes: string[]) =>
  action({
    method: 'GET',
    path,
    right: { routes },
    input: { ...selectRequest, user_login_name: 'text?', st_code: 'text?' },
    reply: type<TourChoices>(),
  })

export const ExtendedAgentmst = { getTourAgencyList: choices('/api/Agentmst/TourAgentList', agencySales) }
export const ExtendedTourguidemst = {
  getTourGuideList: choices('/api/Tourguidemst/TourGuideList', agencySales, guideSales),
}

/** The tours' half of `ExtendedMappingValue`. */
export const tourStores = {
  /** The stores that are mapped to the user; all, if none is. */
  getUserStoreMapping: choices('/api/MappingValue/Store', guideSales),
}
