/** The device's store in memory: takes the place of "idb-keyval" in tests, which run without a browser. */
export const kept = new Map<string, unknown>()

export const get = async (key: string) => kept.get(key)
export const set = async (key: string, value: unknown) => void kept.set(key, structuredClone(value))
export const del = async (key: string) => void kept.delete(key)
export const update = async (key: string, next: (value: unknown) => unknown) => void kept.set(key, next(kept.get(key)))
