/**
 * A text as it is stored, searched and compared, whichever keyboard it comes from: what looks the same is the same.
 * Never for passwords. `alikeInSql` of the service says the same to the database.
 */
export const makeAlike = (text: string): string =>
  text
    .normalize('NFC')
    // A sara am that was typed as its two halves, perhaps with the tone mark between them.
    .replace(/\u0E4D([\u0E48-\u0E4B]?)\u0E32/g, '$1\u0E33')
    // Two sara e for one sara ae.
    .replaceAll('\u0E40\u0E40', '\u0E41')
    .replace(/[\u2018\u2019\u02BC]/g, "'")

/** The same in small letters, for a comparison of words. */
export const foldText = (text: string): string => makeAlike(text).toLowerCase()
