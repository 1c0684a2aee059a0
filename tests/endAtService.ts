import type { Page } from 'playwright-core'

/** Ends a page's sign-in at the service alone, as a new password does: the page learns of it with its next call. */
export const endAtService = (page: Page): Promise<void> =>
  page.evaluate(async () => {
    const opening = indexedDB.open('qel')
    await new Promise((done) => (opening.onsuccess = done))
    const reading = opening.result.transaction('values').objectStore('values').get('BT')
    await new Promise((done) => (reading.onsuccess = done))
    opening.result.close()
    await fetch('/Logout', { headers: { Authorization: `Bearer ${reading.result}` } })
  })
