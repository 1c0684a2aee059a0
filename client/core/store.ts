import { createStore, del, get, set } from 'idb-keyval'

const device = createStore('qel', 'values')

/** The only road to what the device keeps between runs. */
export const store = {
  getLang: (): Promise<string | undefined> => get<string>('lang', device).catch(() => 'en'),
  setLang: (code: string): Promise<void> => set('lang', code, device),
  remove: (key: string): Promise<void> => del(key, device),
}
