/** What all browsers are known by that have no counter of their own: they sell as one. */
export const sharedBrowser = 'NOT_MOBILE'

/** Begins the number of a browser that has one. */
export const ownBrowser = 'BROWSER-'
