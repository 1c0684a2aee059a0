import { findPage, findScreen, type Page } from './registry.ts'
import { observeScreen, type Screen, type ScreenContext } from './screen.ts'

export interface BuiltPage {
  Page: Page
  screen: Screen
}

/** Loads a page and its screen and builds the screen. */
export async function buildPage(page: string, screenName: string, context: ScreenContext): Promise<BuiltPage> {
  const [foundPage, foundScreen] = await Promise.all([findPage(page), findScreen(screenName)])
  if (!foundPage || !foundScreen) throw new Error(`There is no ${foundPage ? screenName : page}.`)
  const member = foundScreen.member ?? foundPage.member
  return { Page: foundPage.value, screen: observeScreen(new foundScreen.value({ ...context, member })) }
}

/**
 * The screen of a modal page that names none: "core/BankModalEntryView" belongs to "BankEntryCtrl",
 * "AddCompanyModalView" to "AddCompanyModalCtrl".
 */
export const screenOfPage = (page: string): string =>
  `${page
    .replace(/^.*\//, '')
    .replace(/View$/, '')
    .replace(/ModalEntry$/, 'Entry')}Ctrl`
