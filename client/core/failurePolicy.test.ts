import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { fakeBrowser } from '../testing/fakeBrowser.ts'
import { failurePolicy } from './failurePolicy.ts'
import { installPolicy, send } from './http.ts'
import { notices, notyHelper } from './notices.ts'
import { RequestId } from './RequestId.ts'
import { root } from './root.ts'
import { route } from './router.ts'
import { t } from './translations.ts'

vi.mock('idb-keyval', () => import('../testing/memoryKeyval.ts'))

let isOnline = false
const fault = { code: 500, error: 'server_error', error_description: 'The disk is full.' }
const get = (path: string) => send({ method: 'GET', path })
const press = (text: string) => notyHelper.answer(notices.current!.buttons!.find((button) => button.text === text)!)

beforeEach(() => {
  isOnline = false
  root.preventInjector = false
  installPolicy(failurePolicy, () => Promise.resolve(false))
  fakeBrowser(({ path }) => (isOnline ? { path } : undefined))
})
afterEach(() => {
  notyHelper.close()
  vi.unstubAllGlobals()
})

it('lets every call that found no connection follow the one answer', async () => {
  const calls = Promise.all([get('/api/a'), get('/api/b')])
  await expect.poll(() => notices.current?.text).toBe('Cannot connect to server. Do you want to retry?')
  // The next failure asks again, and what others have to say meanwhile waits for its turn.
  press('Retry...')
  await expect.poll(() => notices.current).toBeDefined()
  notyHelper.notify('Saved', 'success')
  notyHelper.notify('Record saved.', 'success')
  expect(notices.current?.buttons).toHaveLength(2)
  isOnline = true
  press('Retry...')
  expect(await calls).toEqual([{ path: '/api/a' }, { path: '/api/b' }])
  expect(notices.current?.text).toBe('Record saved.')
})

it('fails all of them when the user gives up, then opens the main page', async () => {
  const calls = Promise.allSettled([get('/api/a'), get('/api/b')])
  await expect.poll(() => notices.current).toBeDefined()
  press('Abort')
  expect((await calls).map(({ status }) => status)).toEqual(['rejected', 'rejected'])
  await expect.poll(() => location.hash).toBe('/')
})

it('says after "Abort" that a write may have been stored, and where to look, before it leads away', async () => {
  Object.assign(route, { path: '/Accounting/Transaction/ReceiptAcknowledge/7', keys: ['ra_no'] })
  const saving = send({ method: 'PUT', path: '/api/MiddleReceiptAck/7', id: new RequestId() })
  saving.catch((failure: unknown) => notyHelper.displayError(failure, t))
  await expect.poll(() => notices.current).toBeDefined()
  press('Abort')
  await expect.poll(() => notices.current?.text).toContain('look in "ReceiptAcknowledgeListing"')
  await new Promise((resolve) => setTimeout(resolve, 5))
  expect([notices.current?.text, location.hash]).toEqual([expect.stringContaining('may not have been saved'), ''])
  press('Ok')
  expect(location.hash).toBe('/')
})

it('leaves the page as it is after a described fault that is only closed, and tells it once', async () => {
  fakeBrowser(() => [500, fault])
  const call = get('/api/a').catch((failure: unknown) => notyHelper.displayError(failure, t))
  await expect.poll(() => notices.current).toBeDefined()
  press('Close')
  await call
  expect([notices.current, location.hash]).toEqual([undefined, ''])
})

it('starts the application anew after a fault that the service describes', async () => {
  fakeBrowser(() => [500, fault])
  const call = get('/api/a')
  await expect.poll(() => notices.current).toMatchObject({ text: 'The disk is full.', type: 'error' })
  press('Reload this page')
  await expect(call).rejects.toMatchObject({ status: 500 })
  await expect.poll(() => location.hash).toBe('reloaded')
})

it.each([
  ['a refusal', false, [403, fault]],
  ['a fault without words', false, [500, { ...fault, error_description: '' }]],
  ['a fault of another form', false, [500, {}]],
  ['no connection while a screen handles failures itself', true, undefined],
  ['a described fault while a screen handles failures itself', true, [500, fault]],
] as const)('leaves %s to the caller', async (_name, isOff, answer) => {
  fakeBrowser(() => answer as [number, object] | undefined)
  root.preventInjector = isOff
  await expect(get('/api/a')).rejects.toMatchObject({ status: answer?.[0] ?? -1 })
  expect(notices.current).toBeUndefined()
})

it.each([
  ["a hotel's sign-in page", '<h1>Welcome to our guests</h1>'],
  ['half an answer', '{"bank_no":7,"bank_na'],
  ['nothing of an answer', ''],
])('takes %s for no answer, and so for no save', async (_name, text) => {
  fakeBrowser(() => (isOnline ? { bank_no: 7 } : new Response(text)))
  const saving = send({ method: 'PUT', path: '/api/Bank/' })
  await expect.poll(() => notices.current?.text).toBe('Cannot connect to server. Do you want to retry?')
  isOnline = true
  press('Retry...')
  expect(await saving).toEqual({ bank_no: 7 })
})

it('calls a write unknown that a proxy has given up, and only the service knows a refused one', async () => {
  const told = async (answer: Response | [number, object]) => {
    fakeBrowser(() => answer)
    const saving = send({ method: 'PUT', path: '/api/Bank/', id: new RequestId() })
    await saving.catch((failure: unknown) => notyHelper.displayError(failure, t))
    return notices.current?.text
  }
  expect(await told(new Response('<h1>504</h1>', { status: 504 }))).toContain('not known whether this was saved')
  expect(await told([503, { error: 'not_available', error_description: 'Not now.' }])).toBe('Not now.')
})

it('tries a write again under the same request id', async () => {
  const asked = fakeBrowser(() => (isOnline ? {} : undefined))
  const saving = send({ method: 'PUT', path: '/api/Bank/' })
  await expect.poll(() => notices.current).toBeDefined()
  isOnline = true
  press('Retry...')
  await saving
  const [first, second] = asked.map(({ headers }) => headers['Idempotency-Key'])
  expect([first?.length, second]).toEqual([24, first])
})
