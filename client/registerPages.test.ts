import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it, vi } from 'vitest'
import { routes } from '../common/routes/routes.ts'
import { screenOfPage } from './core/buildPage.ts'
import { locate } from './core/registry.ts'
import './registerPages.ts'

vi.mock('idb-keyval', () => import('./testing/memoryKeyval.ts'))

const missing = (names: string[]) => [...new Set(names)].filter((name) => !locate(name))

it('has the page and the screen of every route', () => {
  // The login comes with the start script.
  expect(missing(routes.flatMap(({ page, screen }) => [page, screen]))).toEqual(['LoginView', 'LoginCtrl'])
})

const files = readdirSync(import.meta.dirname, { recursive: true, encoding: 'utf8' }).filter((file) =>
  /(?<!\.test)\.tsx?$/.test(file),
)
const sources = files.map((file) => readFileSync(join(import.meta.dirname, file), 'utf8'))

it('leads to every page: a route, or what opens or shows it, names it', () => {
  const pages = files.flatMap((file) => /^partials.*\b(\w+)\.tsx$/.exec(file)?.[1] ?? [])
  const text = sources
    .concat(routes.map(({ page }) => page))
    .join()
    .replace(/function \w+/g, '')
  expect(pages).toContain('MainView')
  expect(pages.filter((page) => !text.includes(page))).toEqual([])
})

it('has the page and the screen of every modal page that is opened by a written name', () => {
  const opened = sources.flatMap((source) => [...source.matchAll(/showModal\(\{([^}]*templateUrl: '([^']+)'[^}]*)\}/g)])
  const names = opened.flatMap(([, request, page]) => [
    page!,
    /controller: '(\w+)'/.exec(request!)?.[1] ?? screenOfPage(page!),
  ])
  expect(names).toContain('ActivateDeviceCtrl')
  expect(missing(names)).toEqual([])
})
