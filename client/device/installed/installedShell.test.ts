/*
 * Runs the installed app's device functions against fakes of the browser's own interfaces: serial
 * ports, Bluetooth, sharing, speech and wake lock. Most tests stub what the browser offers, load
 * the modules anew through one helper and then look at what reached the fake. Stubs have to stand
 * before the modules are loaded, since a module may look at the browser as it loads. Loading anew
 * also drops what modules hold in variables, which is how a second run of the app is played.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { fakeBrowser } from '../../testing/fakeBrowser.ts'

// Vitest moves this call above the imports, so the modules under test get the store in memory.
vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))

/** Starts the installed app anew in a browser that offers these things. */
async function startApp(offers: object = {}) {
  // Without this the imports below would return the modules of the test before, with their state.
  vi.resetModules()
  // Unless a test offers more, this is an iPhone's home screen: touch, but neither serial ports
  // nor Bluetooth.
  vi.stubGlobal('navigator', { standalone: true, maxTouchPoints: 5, ...offers })
  const { deviceShell } = await import('../deviceShell.ts')
  const { printers } = await import('../printers/printers.ts')
  return { deviceShell, printers, ...(await deviceShell.getPrinterLinks()) }
}

/**
 * The message is empty because browser failures are told apart by their name.
 */
const failWith = (name: string) => () => Promise.reject(new DOMException('', name))

/**
 * A serial port that records the bytes it gets. As in Web Serial, `writable` is null while the
 * port is closed, and each opening makes a new stream, so a stream that hangs doesn't outlive a
 * close.
 */
function makePort() {
  const port = {
    got: [] as number[],
    isStuck: false,
    writable: null as WritableStream<Uint8Array> | null,
    async open() {
      // A stuck port returns a promise that never settles and records nothing. The flag is read at
      // each write, so a test can switch it while the port is open.
      const write = (bytes: Uint8Array) => (port.isStuck ? new Promise<void>(() => {}) : void port.got.push(...bytes))
      port.writable = new WritableStream({ write })
    },
    close: async () => void (port.writable = null),
  }
  return port
}

// Sets the defaults again before each test, as the table below changes both the secure context and
// the media queries.
beforeEach(() => {
  fakeBrowser(() => ({}))
  vi.stubGlobal('isSecureContext', true)
  vi.stubGlobal('matchMedia', () => ({ matches: false }))
})
// Fake timers would otherwise stay on for the tests that follow.
afterEach(() => vi.useRealTimers())

const touch = { maxTouchPoints: 5 }
const [standalone, mouse] = ['(display-mode: standalone)', '(pointer: fine)']

// Two answers are checked in one text. It is a device when it is standalone, has touch and no fine
// pointer; files are kept when it is standalone, whatever the pointer. Without HTTPS it is
// neither, even on a home screen.
it.each([
  ['on the home screen of an iPhone', { ...touch, standalone: true }, [], 'a device with files'],
  ['on that of another phone', touch, [standalone], 'a device with files'],
  ['in a tab', { ...touch, standalone: false }, [], 'a browser'],
  ['installed on a desktop', { maxTouchPoints: 0 }, [standalone, mouse], 'a browser with files'],
  ['installed on a laptop with a touch screen', touch, [standalone, mouse], 'a browser with files'],
  ['in a tab on a desktop', { maxTouchPoints: 0 }, [mouse], 'a browser'],
  ['without HTTPS', { ...touch, standalone: true }, [standalone], 'a browser'],
])('knows what it is %s', async (place, navigator, matching, kind) => {
  vi.resetModules()
  const kept = new EventTarget()
  const serviceWorker = { controller: {}, register: vi.fn(async () => kept), getRegistration: async () => kept }
  // The navigator is stubbed here and not through the helper, whose `standalone: true` would spoil
  // the cases that lack it.
  vi.stubGlobal('isSecureContext', place !== 'without HTTPS').stubGlobal('navigator', { ...navigator, serviceWorker })
  vi.stubGlobal('matchMedia', (query: string) => ({ matches: matching.includes(query) }))
  const { deviceShell } = await import('../deviceShell.ts')
  await deviceShell.start()
  // Registering a service worker during the start is taken as the sign that files are kept.
  const keeps = serviceWorker.register.mock.calls.length ? ' with files' : ''
  expect((deviceShell.isDeviceShellApp() ? 'a device' : 'a browser') + keeps).toBe(kind)
})

it('says in words what an iPhone lacks', async () => {
  const { bluetoothSerial, bluetoothLowEnergy, printers, deviceShell } = await startApp()
  // Asking for the state gives an answer even here; the steps that need the hardware reject with
  // words to show.
  expect(await bluetoothSerial.isConnected()).toEqual({ isConnected: false })
  await expect(bluetoothSerial.enable()).rejects.toThrow('no Bluetooth')
  await expect(bluetoothLowEnergy.startScan(() => undefined)).rejects.toThrow('no Bluetooth')
  await printers.z90.init()
  await expect(printers.z90.connect()).rejects.toThrow('no built-in printer')
  expect(await deviceShell.canRecognizeSpeech()).toBe(false)
})

it('finds the chosen one of two serial printers again in the next run, and gives up on one that is stuck', async () => {
  // The chosen port comes second, so code that simply took the first known port would fail.
  const [other, own] = [makePort(), makePort()]
  const serial = { getPorts: async () => [other, own], requestPort: failWith('NotFoundError') as () => unknown }
  const first = (await startApp({ serial })).bluetoothSerial
  // NotFoundError is what the browser gives when the user picks no port, so it counts as an empty
  // list; a SecurityError below becomes advice instead.
  expect([await first.isConnected(), await first.discoverUnpaired()]).toEqual([{ isConnected: false }, { devices: [] }])
  serial.requestPort = failWith('SecurityError')
  await expect(first.discoverUnpaired()).rejects.toThrow('The printer is blocked. Allow')
  serial.requestPort = async () => own
  await first.connect((await first.discoverUnpaired()).devices[0]!)

  // A new run finds the port closed and has to open it again, without asking the user.
  await own.close()
  const { bluetoothSerial } = await startApp({ serial })
  expect(await bluetoothSerial.isConnected()).toEqual({ isConnected: true })
  await bluetoothSerial.write({ bytes: [27, 64] })
  expect([other.got, own.got]).toEqual([[], [27, 64]])

  vi.useFakeTimers()
  own.isStuck = true
  // The catch is attached before the timers run, so the rejection never stands unhandled.
  const writing = bluetoothSerial.write({ bytes: [1] }).catch(String)
  await vi.runAllTimersAsync()
  expect(await writing).toContain('The printer does not answer.')
  own.isStuck = false
  await bluetoothSerial.isConnected()
  await bluetoothSerial.write({ bytes: [2] })
  // Byte 1 was lost in the stuck write, and 2 arrives once the port answers again.
  expect(own.got).toEqual([27, 64, 2])
})

it('prints by low energy in packets where the browser has no serial ports', async () => {
  const packets: string[] = []
  // The name in front of each packet shows which characteristic was written to; the one without
  // `writeWithoutResponse` must get nothing.
  const inlet = (uuid: string, writeWithoutResponse: boolean) => ({
    uuid,
    properties: { writeWithoutResponse },
    writeValueWithoutResponse: async (bytes: Uint8Array) => packets.push(`${uuid}:${String.fromCharCode(...bytes)}`),
  })
  const gatt = {
    connected: false,
    connect: async () => (gatt.connected = true),
    getPrimaryServices: async () => [{ getCharacteristics: async () => [inlet('in', true), inlet('out', false)] }],
  }
  const bluetooth = { getAvailability: async () => true, requestDevice: async () => ({ id: 'a', name: 'M200', gatt }) }
  const { bluetoothSerial, printers } = await startApp({ bluetooth })
  await bluetoothSerial.enable()
  expect(await bluetoothSerial.discoverUnpaired()).toEqual({ devices: [{ id: 'a', name: 'M200' }] })
  await bluetoothSerial.connect({ id: 'a' })
  expect(await bluetoothSerial.isConnected()).toEqual({ isConnected: true })
  await printers.HPM200.print('Longer than one packet')
  // The text has 22 characters: 20 fill the first packet and two are left for the second.
  expect(packets).toEqual(['in:Longer than one pack', 'in:et'])
})

// Closing the sheet is the user's choice, so nothing is saved; any other failure falls back to a
// download. In the last case sharing would succeed, so the download there comes from `canShare`
// alone.
it.each([
  ['takes the file', true, async () => undefined, 0],
  ['is closed', true, failWith('AbortError'), 0],
  ['will not open', true, failWith('NotAllowedError'), 1],
  ['takes no files', false, async () => undefined, 1],
])('downloads only what the share sheet does not get: it %s', async (_case, canShare, share, downloads) => {
  const click = vi.fn()
  // A download shows as a click on a created element, so a bare object with `click` is enough.
  vi.stubGlobal('document', { createElement: () => ({ click }) })
  const { deviceShell } = await startApp({ canShare: () => canShare, share })
  await deviceShell.shareFile(new Blob(['%PDF']), 'a.pdf')
  expect(click).toHaveBeenCalledTimes(downloads)
})

it.each([
  ['words', 'onresult', { results: [[{ transcript: 'tea' }, { transcript: 'tee' }]] }, ['tea', 'tee']],
  ['silence', 'onerror', { error: 'no-speech' }, []],
  ['an end without a word', 'onend', {}, []],
  ['a refusal', 'onerror', { error: 'not-allowed' }, expect.stringContaining('The microphone is blocked. Allow')],
])('answers whatever speech recognition brings: %s', async (_case, handler, event, answer) => {
  vi.stubGlobal(
    'webkitSpeechRecognition',
    class {
      /**
       * The event fires within `start` itself, so handlers must be set before it is called, or the
       * lookup finds nothing to run.
       */
      start() {
        ;(this as unknown as Record<string, (event: object) => void>)[handler]!(event)
      }
    },
  )
  // A refusal rejects, and `String` turns it into text that the table can compare; the other cases
  // resolve to a list.
  expect(await (await startApp()).deviceShell.recognizeSpeech('en-GB').catch(String)).toEqual(answer)
})

it('keeps the screen awake again when the app comes back, until it is let go', async () => {
  // Counts the locks held at the moment, so a lock requested twice would show as 2 and one not
  // released as 1.
  let held = 0
  const page = Object.assign(new EventTarget(), { hidden: false })
  vi.stubGlobal('document', page)
  const request = async () => (held++, { release: async () => held-- })
  const { deviceShell } = await startApp({ wakeLock: { request } })
  await deviceShell.keepAwake(true)
  for (const hidden of [true, false]) {
    Object.assign(page, { hidden }).dispatchEvent(new Event('visibilitychange'))
    // The event gives no promise to wait for, so the count is polled until the lock is released or
    // requested again.
    await expect.poll(() => held).toBe(hidden ? 0 : 1)
  }
  await deviceShell.keepAwake(false)
  expect(held).toBe(0)
})
