import dayjs from 'dayjs'
import i18next from 'i18next'
import { observable } from 'mobx'
import { store } from './store.ts'

/** Languages with texts of their own. */
export const languages = ['en', 'th', 'zh'] as const
export type Language = (typeof languages)[number]

/** The language on screen; pages that read it are drawn again when it or its texts change. */
export const language = observable({ current: negotiate(globalThis.navigator?.languages ?? []), version: 0 }) // tests run without a browser

/** Text of a key in the current language, else in English, else the key itself. Placeholders are written {{name}}. */
export function t(key: string, values?: Record<string, unknown>): string {
  void language.version // texts that arrive later draw the page again
  return i18next.t(key, { ...values, defaultValue: key })
}

const parts = new Set<string>()

/** Registers translation parts for the rest of the run and waits for their texts. */
export async function loadParts(...names: string[]): Promise<void> {
  for (const name of names) parts.add(name)
  await Promise.all([fetchParts(language.current), fetchParts('en')])
}

/** Makes the stored display language current for texts and dates. Every screen starts with it. */
export async function applyLanguage(): Promise<void> {
  const stored = await store.getLang()
  if (stored) await switchLanguage(negotiate([stored]))
}

/** Stores a display language and starts the application again in it. */
export async function changeLanguage(code: Language): Promise<void> {
  await store.setLang(code)
  location.reload()
}

async function switchLanguage(code: Language) {
  if (code === language.current && i18next.language === code) return
  await Promise.all([fetchParts(code), i18next.changeLanguage(code)])
  dayjs.locale(code)
  language.current = code
  document.documentElement.lang = code
}

const fetched = new Set<string>()

async function fetchParts(code: string) {
  const missing = [...parts].filter((part) => !fetched.has(`${code}/${part}`))
  await Promise.all(
    missing.map(async (part) => {
      fetched.add(`${code}/${part}`)
      const reply = await fetch(`translations/${code}/${part}.json`).catch(() => undefined)
      if (!reply?.ok) return void fetched.delete(`${code}/${part}`)
      i18next.addResourceBundle(code, 'translation', await reply.json(), false, true)
    }),
  )
  if (missing.length) language.version++
}

function negotiate(wanted: readonly string[]): Language {
  for (const code of wanted) {
    const found = languages.find((known) => code.toLowerCase().startsWith(known))
    if (found) return found
  }
  return 'en'
}

/** Runs once before the first screen. Keys are whole sentences, so no separator splits them. */
export const startTranslations = () =>
  i18next.init({ lng: language.current, fallbackLng: 'en', resources: {}, keySeparator: false, nsSeparator: false, interpolation: { escapeValue: false } })
