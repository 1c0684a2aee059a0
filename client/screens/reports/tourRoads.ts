/*
 * Describes the two roads through the sales to tours, by agency and by guide, as plain data, and
 * asks the service for the rows of any level. The screens take routes, fields and labels from
 * `tourRoads` and pass the road on to `askTours`, which makes the action's name out of the road's
 * name and the level. So a road's `name` has to agree with the actions, and the names in its paths
 * with the values they are filled from.
 */
import dayjs from 'dayjs'
import {
  ExtendedAgentmst,
  ExtendedTourguidemst,
  ReportTourSales,
  type TourRow,
  tourStores,
} from '../../../common/actions/reports/tourReports.ts'
import { reportRoutes } from '../../../common/routes/reportRoutes.ts'
import { call } from '../../core/resource.ts'
import type { Row } from '../../forms/tableConfig.ts'

/**
 * `action` is called directly when a choice is made for the user, while `source` names the look-up
 * for the select field. `prefix` begins the names of a record's fields, such as `agnt_no` and
 * `agnt_code`.
 */
const choices = {
  agency: {
    id: 'touragency_selectbox',
    title: 'Agency',
    placeholder: 'Select Tour Agency',
    prefix: 'agnt',
    action: ExtendedAgentmst.getTourAgencyList,
    source: { model: 'ExtendedAgentmst', modelMethod: 'getTourAgencyList', fieldSearch: 'user_login_name' },
  },
  outlet: {
    id: 'store_selectbox',
    title: 'Outlet',
    placeholder: 'Select Outlet',
    prefix: 'st',
    action: tourStores.getUserStoreMapping,
    source: { model: 'ExtendedMappingValue', modelMethod: 'getUserStoreMapping', fieldSearch: 'st_code' },
  },
  guide: {
    id: 'tourguide_selectbox',
    title: 'Tour Guide',
    placeholder: 'Select Tour Guide',
    prefix: 'tg',
    action: ExtendedTourguidemst.getTourGuideList,
    source: { model: 'ExtendedTourguidemst', modelMethod: 'getTourGuideList', fieldSearch: 'user_login_name' },
  },
}

/** What tells the two roads through the sales to tours apart. Blocks list their lines as label to field. */
export const tourRoads = {
  Agency: {
    name: 'Agency',
    route: reportRoutes.agencySales,
    member: { title: 'Agency', field: 'agency' },
    choices: [choices.guide, choices.agency],
    /** Taken for the user where they offer one record only. */
    preselected: [choices.agency],
    detailPath: '/Detail/:date/:agnt_no/:tourguide_no',
    transactionPath: '/Transaction/:date/:agency/:tourguide/:sticker',
    group: {
      Outlet: 'outlet',
      'Sales (RM)': 'sales',
      'Tour Code': 'tourcode',
      'Sticker No': 'sticker',
      Country: 'country',
      'No Of Pax': 'pax',
    },
    /** Stands first in the head of a group's bills. */
    sender: { 'Tour Agency': 'agency' },
  },
  Guide: {
    name: 'Guide',
    route: reportRoutes.guideSales,
    member: { title: 'Outlet', field: 'outlet' },
    choices: [choices.outlet, choices.guide],
    preselected: [choices.outlet, choices.guide],
    detailPath: '/Detail/:date/:store_no/:tourguide_no',
    transactionPath: '/Transaction/:date/:outlet/:sticker',
    group: {
      'Tour Code': 'tourcode',
      'Sticker No': 'sticker',
      Country: 'country',
      'No Of Pax': 'pax',
      'Sales (RM)': 'sales',
    },
    sender: {},
  },
} as const

/**
 * The union of both roads: a field that only one of them had could not be read without a check.
 */
export type TourRoad = (typeof tourRoads)[keyof typeof tourRoads]

/**
 * The empty level is the summary. HD brings the heads of a level and DT the lines beneath them, as
 * in `DetailHD` or `TransactionDT`.
 */
type Level = '' | `${'Detail' | 'Transaction'}${'HD' | 'DT'}`

/** Asks for the rows of a level, with dates and amounts written as they are shown; `date` stays the day itself. */
export async function askTours(road: TourRoad, level: Level, values: Row): Promise<Row[]> {
  // Guide and `DetailHD` give `getTourGuideSalesDetailHD`.
  const action = ReportTourSales[`getTour${road.name}Sales${level}`]
  // Picks what the action declares as its input, so callers may hand over a whole row or all
  // parameters of the address. A declared field that they lack goes as undefined.
  const asked = Object.fromEntries(Object.keys(action.input!).map((field) => [field, values[field]]))
  const { data } = (await call(action, asked)) as { data: TourRow[] }
  // 12.5 becomes "12.50", and an amount that is absent stays undefined. A row without a day is
  // left so, as `dayjs(undefined)` would be the present moment.
  return data.map((row) => ({
    ...row,
    date: row.transdate,
    transdate: row.transdate && dayjs(row.transdate).format('DD/MM/YYYY'),
    totalsales: row.totalsales?.toFixed(2),
    sales: row.sales?.toFixed(2),
  }))
}
