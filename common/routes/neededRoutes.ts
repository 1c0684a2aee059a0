import { accountingRoutes } from '../actions/accounting/accountingRoutes.ts'
import { clockRoutes } from '../actions/attendance/clocks/clockRoutes.ts'
import { posRoutes } from '../actions/pos/posRoutes.ts'
import { entryRoutes, requestGroups } from '../rules/approvalRequests.ts'
import { userSetup } from './userSetup.ts'

/** A screen that another one can't work without. */
export interface NeededRoute {
  path: string
  /** It is enough to read it. */
  isRead: boolean
}

const { leave, changeDate, timeAttendance } = requestGroups
const { start, opening, entry, registration } = posRoutes
const till = [start, opening, entry, registration]
const catalogue = '/Inventory/Transaction/CartOrder'
const catalogueMenus = ['List', 'CategoryList', 'BrandList', 'ModelList', 'ColorList'].map(
  (name) => `${catalogue}/Product${name}`,
)
const products = `${catalogue}/ListOfProducts`
const order = '/Inventory/Transaction/SalesOrder'

/** What a screen leads on to, or works with, by its path. */
const needed: Readonly<Record<string, { write?: readonly string[]; read?: readonly string[] }>> = {
  // Whoever decides on a kind of request is found by the right to its form.
  '/Approval/Transaction/ApproverLeaveListing': { write: [entryRoutes[leave]] },
  '/Approval/Transaction/ApproverChangeDateListing': { write: [entryRoutes[changeDate]] },
  '/Approval/Transaction/TimeAttendanceApproverRequestListing': { write: [entryRoutes[timeAttendance]] },
  // A till that isn't registered or open leads from each of these to the next.
  ...Object.fromEntries(till.map((path) => [path, { write: till.filter((other) => other !== path) }])),
  // A receipt is printed from the list, too.
  ...Object.fromEntries(
    [order, '/Inventory/Transaction/TaxInvoice', accountingRoutes.receipt].map((form) => [
      `${form}Listing`,
      { read: [form] },
    ]),
  ),
  [posRoutes.bills]: { read: [posRoutes.bill] },
  [posRoutes.closings]: { read: [posRoutes.closing] },
  [catalogue]: { write: [order], read: [...catalogueMenus, products] },
  ...Object.fromEntries(catalogueMenus.map((path) => [path, { write: [order], read: [products] }])),
  [products]: { write: [order] },
  [clockRoutes.facesMobile]: { write: [clockRoutes.faces] },
  [clockRoutes.tablet]: { write: [clockRoutes.station] },
  [accountingRoutes.Debtor.agingList]: { read: [accountingRoutes.Debtor.aging] },
  [accountingRoutes.Creditor.agingList]: { read: [accountingRoutes.Creditor.aging] },
  '/SetupUtilities/Printer/DefaultPrinter': { write: ['/SetupUtilities/Printer/BluetoothDeviceList'] },
  [userSetup.grants.replace(/Listing$/, '')]: { write: [userSetup.grants] },
}

/**
 * Screens that others bring along to be read. What a role had there before says nothing of a new tick: its own is there
 * to write, another's only to read.
 */
export const broughtToBeRead: ReadonlySet<string> = new Set(Object.values(needed).flatMap(({ read = [] }) => read))

/** All screens that one needs, also by way of others. What it must write is never among those that it only reads. */
export function neededBy(path: string): NeededRoute[] {
  const found = new Map<string, NeededRoute>()
  const add = (from: string, isRead: boolean) => {
    const { write = [], read = [] } = needed[from] ?? {}
    for (const one of [...write.map((to) => ({ to, isRead })), ...read.map((to) => ({ to, isRead: true }))]) {
      const known = found.get(one.to)
      if (one.to === path || (known && (!known.isRead || one.isRead))) continue
      found.set(one.to, { path: one.to, isRead: one.isRead })
      add(one.to, one.isRead)
    }
  }
  add(path, false)
  return [...found.values()]
}
