import { del, get, set, update } from 'idb-keyval'
import { openStore } from '../../device/openStore.ts'

const instance = openStore('qel', 'values')

/** What the device holds under a key; null when it was never written. Rejects when the browser offers no storage. */
export const read = async <T>(key: string): Promise<T | null> => (await get<T>(key, instance)) ?? null

export const write = (key: string, value: unknown): Promise<void> => set(key, value, instance)

export const remove = (key: string): Promise<void> => del(key, instance)

/** Changes a value in one step, so that overlapping changes, also of other tabs, all count. Answers the new value. */
export async function change<T>(key: string, next: (value: T | null) => T): Promise<T> {
  let changed: T | undefined
  await update<T>(key, (value) => (changed = next(value ?? null)), instance)
  return changed as T
}

/** For records that are kept as JSON text. */
export async function readJson<T>(key: string): Promise<T | null> {
  const text = await read<string>(key)
  return text ? (JSON.parse(text) as T) : null
}
export const writeJson = (key: string, value: unknown): Promise<void> => write(key, JSON.stringify(value))
