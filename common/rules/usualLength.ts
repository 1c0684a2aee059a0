/** Most letters of a text where nothing else is said. */
export const usualLength = 255
/** The same of a note, which may have many lines. */
export const noteLength = 20_000
/** Most letters of the name with which a business registers. */
export const businessNameLength = 100
