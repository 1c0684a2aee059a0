/** Most letters of a text where nothing else is said. */
export const usualLength = 255
