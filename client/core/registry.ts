import type { ComponentType } from 'react'
import type { Screen, ScreenContext } from './screen.ts'

export type ScreenClass = new (context: ScreenContext) => Screen
/** A page shows a screen; each page says which one in its own props. */
export type Page = ComponentType<{ screen: any }>

/** What a name was found to be: the module's default export, and the family member it stands for, e.g. "Account". */
export interface Found<T> {
  value: T
  member?: string
}

type Load = () => Promise<unknown>
type Modules = Record<string, Load>

/**
 * One template for many names: answers the module for a screen name ("AccountEntryCtrl") or a page path
 * ("core/AccountEntryView") and the member that the name stands for, or nothing for names of others.
 */
export type FamilyMatcher = (name: string) => { load: Load; member: string } | undefined

/** Pattern of the names of pages or screens, whose first group is the member, with the module behind them. */
export type Template = readonly [pattern: string, load: Load]

/** The family that a table of templates makes. */
export const familyOf =
  (templates: readonly Template[]): FamilyMatcher =>
  (name) => {
    for (const [pattern, load] of templates) {
      const member = new RegExp(`^${pattern}$`).exec(name)?.[1]
      if (member) return { member, load }
    }
    return undefined
  }

const byPath = new Map<string, Load>()
const byName = new Map<string, Load>()
const families: FamilyMatcher[] = []

/** Hands over the screens and pages of the application by file path; they are loaded when first needed. */
export function registerModules(...lists: Modules[]): void {
  for (const [file, load] of lists.flatMap((list) => Object.entries(list))) {
    const path = file.replace(/^.*?(?:partials|screens)\//, '').replace(/\.tsx?$/, '')
    byPath.set(path, load)
    byName.set(path.replace(/^.*\//, ''), load)
  }
}

/** Adds a family of screens and pages. Modules of their own go before it. */
export const registerFamily = (matcher: FamilyMatcher): void => void families.push(matcher)

let bringOthers: () => Promise<unknown> = async () => undefined

/** Names the module that registers the rest of the pages once it is loaded: not before one of them may be needed. */
export function registerLater(bring: () => Promise<unknown>): void {
  bringOthers = bring
}

/** Registers the rest now, if that hasn't been done. */
export const registerOthers = (): Promise<unknown> => bringOthers()

/** The screen class of a name such as "LoginCtrl"; nothing for an unknown one. */
export const findScreen = (name: string): Promise<Found<ScreenClass> | undefined> => find(name)

/** The page of a path relative to "partials/"; nothing for an unknown one. */
export const findPage = (path: string): Promise<Found<Page> | undefined> => find(path.replace(/^partials\//, ''))

/** Loads a page and its screen ahead of time, while the user waits for something else. */
export const preload = (page: string, screen: string): void =>
  void Promise.allSettled([findPage(page), findScreen(screen)])

/** The module behind the name of a screen or the path of a page, without loading it. */
export function locate(name: string): { load: Load; member?: string } | undefined {
  const own = byPath.get(name) ?? byName.get(name)
  if (own) return { load: own }
  for (const matcher of families) {
    const found = matcher(name)
    if (found) return found
  }
  return undefined
}

async function find<T>(name: string): Promise<Found<T> | undefined> {
  if (!locate(name)) await registerOthers()
  const found = locate(name)
  return found && { value: ((await found.load()) as { default: T }).default, member: found.member }
}
