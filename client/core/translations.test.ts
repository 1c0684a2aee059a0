/*
 * Checks which words a key gets while screens open and close, and how a chosen language is stored
 * and taken up again. Module state isn't reset between tests: registered parts, fetched texts and
 * the language stay for the next one, and only stubbed globals are put back.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { fakeBrowser } from '../testing/fakeBrowser.ts'
import { localDBService } from './localDBService.ts'
import { notices } from './notices.ts'
import {
  applyLanguage,
  awaitTexts,
  changeLanguage,
  language,
  loadOwnParts,
  loadParts,
  t,
  textFor,
} from './translations.ts'

vi.mock('idb-keyval', () => import('../testing/memoryKeyval.ts'))
afterEach(() => vi.unstubAllGlobals())

it('gives a key the words of the open screen, whatever was visited before or lies over it', async () => {
  const parts: Record<string, object> = {
    App: { scheme: 'Shared', save: 'Save' },
    Adjustment: { scheme: 'Leave Scheme' },
    Scheme: { scheme: 'No.', save: 'Save scheme' },
  }
  vi.stubGlobal('fetch', async (address: string) => Response.json(parts[/(\w+)\.json/.exec(address)![1]!]))
  const open = async (part: string) => {
    const screen = { closed: false }
    await loadOwnParts(screen, [part])
    return screen
  }
  await loadParts('App')
  // Both parts stay fetched after their screens close, so what follows depends on which screen is
  // open, not on what was loaded last.
  for (const part of ['Adjustment', 'Scheme']) (await open(part)).closed = true
  const form = await open('Adjustment')
  // The form has no "save" of its own, so the shared part answers before the closed screen's "Save
  // scheme". "constructor" finds an inherited function, which is no string, so the key itself
  // comes back.
  expect([t('scheme'), t('save'), t('constructor')]).toEqual(['Leave Scheme', 'Save', 'constructor'])
  const modal = await open('Scheme')
  expect([t('scheme'), textFor(modal, 'scheme'), textFor(form, 'scheme')]).toEqual(['No.', 'No.', 'Leave Scheme'])
  modal.closed = true
  expect(t('scheme')).toBe('Leave Scheme')
})

it('lets data that is put into words wait for the texts of its screen', async () => {
  fakeBrowser(() => ({}))
  vi.stubGlobal('fetch', async () => {
    await new Promise((resolve) => setTimeout(resolve, 20))
    return Response.json({ COMPANY: 'Whole company' })
  })
  // Not awaited, so the key still shows; awaitTexts then joins this running fetch.
  void loadOwnParts({ closed: false }, ['TopSelling'])
  expect(t('COMPANY')).toBe('COMPANY')
  await awaitTexts()
  expect(t('COMPANY')).toBe('Whole company')
})

it('starts again in a language that was chosen, whatever the browser speaks', async () => {
  fakeBrowser(() => ({}))
  await changeLanguage('th')
  expect(location.hash).toBe('reloaded')
  // The faked reload only marks the hash, so the start that would follow is run by hand.
  await applyLanguage()
  expect([language.current, document.documentElement.lang]).toEqual(['th', 'th'])
})

it('says why a language could not be kept, and stays', async () => {
  fakeBrowser(() => ({}))
  vi.spyOn(localDBService, 'setLang').mockRejectedValueOnce(new Error('The disk is full.'))
  await changeLanguage('zh')
  expect([location.hash, notices.current?.type, notices.current?.text]).toEqual(['', 'error', 'The disk is full.'])
})
