import type { Resource } from '../../common/actions/action.ts'
import type { Handlers } from '../core/call.ts'
import type { SavingRule } from '../entities/rules.ts'

type Resources = Readonly<Record<string, Resource>>

/** One part of the business, as the wire and the entities see it. */
export interface Area<R extends Resources = Record<string, any>> {
  /** Its special calls, as `common/actions` declares them. */
  resources: R
  /** One function for each of them; the compiler names the missing ones. */
  handlers: { [Name in keyof R]: Handlers<R[Name]> }
  /** What tables do beyond the common order of saving, by entity. */
  rules?: Readonly<Record<string, SavingRule>>
}

/** Checks an area's handlers against its declarations. */
export const defineArea = <R extends Resources>(area: Area<R>): Area => area
