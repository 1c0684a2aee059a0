import dayjs from 'dayjs'
import { observable } from 'mobx'
import { localDBService } from './localDBService.ts'
import { notyHelper } from './notices.ts'
import { root } from './root.ts'
import { addTexts, findText, speak } from './texts.ts'

/** Languages with texts of their own. */
export const languages = ['en', 'th', 'zh'] as const
export type Language = (typeof languages)[number]

export const language = observable({
  /** The language on screen. */
  current: negotiate(globalThis.navigator?.languages ?? []),
  /** Counts the texts that have arrived; pages that read it are drawn again. */
  version: 0,
  /** Fetches on their way. A page waits for them, so that nobody sees keys in place of texts. */
  pending: 0,
})

/** A screen, as far as its texts go. */
interface Speaker {
  readonly closed: boolean
}

/** Every part that has been asked for, those that all screens share, and the open screens' own, the newest first. */
const parts = new Set<string>()
const shared = new Set<string>()
let speakers: { screen: Speaker; own: readonly string[] }[] = []

/**
 * Text of a key in the current language, else in English, else the key itself. Placeholders are written {{name}};
 * {{currency}} is the sign of the company's money.
 * The parts of the open modal page and screen go first, so that no page visited before changes a label.
 */
export const t = (key: string, values?: Record<string, unknown>): string => textFor(undefined, key, values)

/** The same for a screen that a modal page with parts of its own may cover. */
export function textFor(screen: Speaker | undefined, key: string, values: Record<string, unknown> = {}): string {
  // Reading the version draws the page again when texts arrive later.
  if (language.version < 0) return key
  const own = speakers.find((speaker) => speaker.screen === screen)?.own ?? []
  const text = findText(key, own) ?? findText(key, openParts()) ?? findText(key, shared) ?? findText(key, parts) ?? key
  const known: Record<string, unknown> = { currency: root.currency, ...values }
  return text.replace(
    /\{\{\s*(\w+)\s*\}\}/g,
    (placeholder, name: string) => `${(known[name] as string | number | undefined) ?? placeholder}`,
  )
}

const openParts = () => speakers.flatMap(({ screen, own }) => (screen.closed ? [] : own))

/** Order of two keys by the texts shown for them, as the current language sorts. */
export function compareTexts(oneKey: string, otherKey: string): number {
  const [one, other] = [t(oneKey), t(otherKey)]
  // The first use of a language's rules holds a phone up for a tenth of a second; plain English words need none.
  if (language.current !== 'en' || /[^a-z\d ]/i.test(one + other)) return one.localeCompare(other, language.current)
  return Number(one.toLowerCase() > other.toLowerCase()) - Number(one.toLowerCase() < other.toLowerCase())
}

/** Parts that every screen of a signed-in user reads. */
export const commonParts = ['App', 'Menus', 'HTTPStatusCode', 'SystemMessages', 'UserTutorial']

/** Registers translation parts that all screens share for the rest of the run, and waits for their texts. */
export function loadParts(...names: string[]): Promise<void> {
  for (const name of names) shared.add(name)
  return fetchAlso(names)
}

/** Loads a screen's own parts, which go before all others while it is open; of these the last named goes first. */
export function loadOwnParts(screen: Speaker, names: readonly string[]): Promise<void> {
  const isNew = names.some((name) => !openParts().includes(name))
  speakers = [{ screen, own: names.toReversed() }, ...speakers.filter((speaker) => !speaker.screen.closed)]
  const fetching = fetchAlso(names)
  // Its page is drawn already, and no arriving text will draw it again.
  if (isNew && !language.pending) language.version++
  return fetching
}

/** Ends when the open screens have their texts, for what is put into words once and not drawn again with them. */
export async function awaitTexts(): Promise<void> {
  await applyLanguage()
  await fetchParts(language.current, openParts())
}

function fetchAlso(names: readonly string[]) {
  for (const name of names) parts.add(name)
  // What was lost before is asked for again, but nobody waits for the texts of others.
  void fetchParts(language.current)
  return fetchParts(language.current, names)
}

/** Takes texts that came with the application itself, so that nobody has to wait for them. */
export function bringTexts(code: Language, brought: Readonly<Record<string, Record<string, string>>>): void {
  for (const [part, texts] of Object.entries(brought)) {
    addTexts(code, part, texts)
    parts.add(part)
    fetches.set(`${code}/${part}`, Promise.resolve())
  }
}

/** Makes the stored display language current for texts and dates. Every screen starts with it. */
export async function applyLanguage(): Promise<void> {
  const stored = await localDBService.getLang()
  const code = stored ? negotiate([stored]) : language.current
  if (code === language.current && dayjs.locale() === dayjsLocales[code]) return
  await Promise.all([fetchParts(code), loadDates(code)])
  speak(code)
  language.current = code
  document.documentElement.lang = code
}

/** Stores a display language and starts the application again in it; a device that can't keep it says why. */
export async function changeLanguage(code: Language): Promise<void> {
  await localDBService.setLang(code).then(
    () => location.reload(),
    (failure: unknown) => notyHelper.displayError(failure, t),
  )
}

const dayjsLocales = { en: 'en', th: 'th', zh: 'zh-cn' } as const

async function loadDates(code: Language) {
  if (code !== 'en') {
    const names = code === 'th' ? import('dayjs/locale/th') : import('dayjs/locale/zh-cn')
    const [{ orderDates }] = await Promise.all([import('../translations/orderDates.ts'), names])
    dayjs.extend(orderDates)
  }
  dayjs.locale(dayjsLocales[code])
}

const fetches = new Map<string, Promise<void>>()

/** Fetches what is still missing in a language and in English, which fills its gaps. */
async function fetchParts(code: Language, wanted: Iterable<string> = parts) {
  const codes = new Set<Language>([code, 'en'])
  await Promise.all([...codes].flatMap((each) => [...wanted].map((part) => fetchPart(each, part))))
}

/** Milliseconds that a page waits for its texts. It then shows in keys until they come. */
const longestWait = 5000

function fetchPart(code: Language, part: string): Promise<void> {
  const name = `${code}/${part}`
  const running = fetches.get(name)
  if (running) return running
  language.pending++
  let isLate = false
  const coming = readPart(name)
    .then((texts) => {
      addTexts(code, part, texts)
      if (isLate) language.version++
    })
    // Without its texts a screen still works in its keys; the next screen asks again.
    .catch(() => void fetches.delete(name))
  const started = within(longestWait, coming).then((isThere) => {
    isLate = !isThere
    // Parts come in groups: pages are drawn again once, when all are there.
    if (language.pending === 1) language.version++
    language.pending--
  })
  fetches.set(name, started)
  return started
}

/** Waits for work that doesn't fail, but no longer than some milliseconds. False when it hasn't ended by then. */
function within(limit: number, work: Promise<unknown>): Promise<boolean> {
  return new Promise((resolve) => {
    const timer = setTimeout(() => resolve(false), limit)
    void work.then(() => {
      clearTimeout(timer)
      resolve(true)
    })
  })
}

async function readPart(name: string): Promise<Record<string, string>> {
  const reply = await fetch(`translations/${name}.json`, { signal: AbortSignal.timeout(60_000) })
  // A part without texts in one language is no fault.
  if (reply.status === 404) return {}
  if (!reply.ok) throw new Error(reply.statusText)
  return reply.json()
}

function negotiate(wanted: readonly string[]): Language {
  for (const code of wanted) {
    const found = languages.find((known) => code.toLowerCase().startsWith(known))
    if (found) return found
  }
  return 'en'
}
