/** The names of the values that fill a path: "store" and "year" in "/Sales/:store/:year". */
export const pathFields = (path: string): string[] => (path.match(/:\w+/g) ?? []).map((field) => field.slice(1))
