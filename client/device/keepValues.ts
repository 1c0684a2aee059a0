import { del, get, set, update } from 'idb-keyval'
import { openStore } from './openStore.ts'

/** Values that the device keeps between runs, by their key. */
export interface KeptValues {
  /** Null when it was never written. Rejects when the browser offers no storage. */
  read: <T>(key: string) => Promise<T | null>
  write: (key: string, value: unknown) => Promise<void>
  remove: (key: string) => Promise<void>
  /**
   * Changes a value in one step, so that overlapping changes, also of other tabs, all count. Answers the new value. `next`
   * may run twice.
   */
  change: <T>(key: string, next: (value: T | null) => T) => Promise<T>
}

/**
 * Opens a store of such values. On a full phone the browser's database takes nothing more, not even a new token: what it
 * refuses lies in the page's small storage, which has a room of its own, until the database takes that key again.
 */
export function keepValues(name: string, part: string): KeptValues {
  const store = openStore(name, part)
  const placeOf = (key: string) => `${name} ${key}`
  const readSpare = (key: string) => globalThis.localStorage?.getItem(placeOf(key)) ?? null
  const writeSpare = (key: string, value: unknown) => localStorage.setItem(placeOf(key), JSON.stringify(value ?? null))
  const clearSpare = (key: string) => globalThis.localStorage?.removeItem(placeOf(key))

  const write = async (key: string, value: unknown) => {
    try {
      await set(key, value, store)
      clearSpare(key)
    } catch {
      writeSpare(key, value)
    }
  }
  return {
    async read<T>(key: string) {
      const spare = readSpare(key)
      return spare === null ? ((await get<T>(key, store)) ?? null) : (JSON.parse(spare) as T | null)
    },
    write,
    async remove(key) {
      try {
        await del(key, store)
        clearSpare(key)
      } catch {
        writeSpare(key, null)
      }
    },
    async change<T>(key: string, next: (value: T | null) => T) {
      let stored: T | null | undefined
      let changed: T | undefined
      const changeLatest = () => {
        const spare = readSpare(key)
        changed = next(spare === null ? stored! : (JSON.parse(spare) as T | null))
        return changed
      }
      try {
        await update<T>(key, (value) => ((stored = value ?? null), changeLatest()), store)
        clearSpare(key)
      } catch (failure) {
        // A list that couldn't be read would be replaced by what was to be added to it.
        if (stored === undefined) throw failure
        // Anew, as another change may have been kept here meanwhile.
        writeSpare(key, changeLatest())
      }
      return changed as T
    },
  }
}
