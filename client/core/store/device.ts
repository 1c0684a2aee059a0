import { keepValues } from '../../device/keepValues.ts'

/** What the device holds for the application, also while the phone is full. */
export const { read, write, remove, change } = keepValues('qel', 'values')

/** For records that are kept as JSON text. */
export async function readJson<T>(key: string): Promise<T | null> {
  const text = await read<string>(key)
  return text ? (JSON.parse(text) as T) : null
}
export const writeJson = (key: string, value: unknown): Promise<void> => write(key, JSON.stringify(value))
