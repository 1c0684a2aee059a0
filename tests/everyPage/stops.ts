import { type RouteEntry, routes } from '../../common/routes/routes.ts'
import type { Company } from './ownDemo.ts'

/** Who stands before a page: a company's administrator, somebody who hasn't signed in, or support staff. */
export type Walker = Company | 'visitor' | 'support'

const walkers: readonly (readonly [RegExp, Walker])[] = [
  [/^\/(Login|CompanyRegistration|ResetUserPassword|SetUserPassword|ConfirmEmailChange|SupportLogin)\b/, 'visitor'],
  [/^\/Support\//, 'support'],
  [/^\/(MobilePOS|Reports\/(TourSales|POSSales))/, 'Kestrova Retail'],
]

const walkerOf = ({ path }: RouteEntry): Walker =>
  walkers.find(([pattern]) => pattern.test(path))?.[1] ?? 'Kestrova Trading'

/** Without their keys these only lead back to where the keys are chosen; all others then show a new record. */
const needsKeys = /^\/Reports\/|\/Detail$|\/RoleAuthorization$|\/ExportTemplate\/|Password$|EmailChange$/

/** Whether the same screen also opens with keys after this path. */
export const hasKeyedTwin = (route: RouteEntry): boolean =>
  routes.some(({ path, screen }) => path.startsWith(`${route.path}/:`) && screen === route.screen)

const stops = routes.filter((route) => !(needsKeys.test(route.path) && hasKeyedTwin(route)))

/** Every page of the application, in stretches that are walked side by side. */
export const stretches = [...new Set(stops.map(walkerOf))].flatMap((walker) => {
  const own = stops.filter((route) => walkerOf(route) === walker)
  const length = 100
  return Array.from({ length: Math.ceil(own.length / length) }, (_, place) => {
    const stretch = own.slice(place * length, (place + 1) * length)
    return { walker, from: stretch[0]!.path, stops: stretch }
  })
})
