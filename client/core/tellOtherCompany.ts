import { ask } from './ask.ts'
import { companyInUse } from './http.ts'
import { localDBService } from './localDBService.ts'
import { commonParts, loadParts } from './translations.ts'

/** Where a tab keeps its company, also while the browser has put it to sleep. */
const place = 'company'

/** This tab's user has signed in here himself. */
export const noteCompany = (): void => sessionStorage.setItem(place, companyInUse())

/**
 * A browser has one sign-in, which all its tabs follow. Whoever keeps the books of several companies comes back to a tab
 * that he left at one of them, and would enter its papers in another.
 */
export async function tellOtherCompany(): Promise<void> {
  const last = sessionStorage.getItem(place)
  noteCompany()
  if (!last || last === companyInUse()) return
  await loadParts(...commonParts)
  const company = await localDBService.getCompanyName()
  await ask<void>(isOther, 'warning', [{ text: 'Ok', answer: undefined }], { company })
}

const isOther = 'You have signed in to {{company}} in another tab. This one works for it now, too.'
