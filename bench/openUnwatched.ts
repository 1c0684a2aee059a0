import { spawn } from 'node:child_process'
import { once } from 'node:events'
import type { Readable, Writable } from 'node:stream'
import { leanChromium } from './leanChromium.ts'

interface Opening {
  /** Folder of a browser that isn't running. */
  profile: string
  url: string
  offline: boolean
  slowness: number
  /** Runs before the page's own scripts, and sets `window.reaction`. */
  script: string
}

/**
 * Starts the installed app and answers its `window.reaction`. Playwright can't serve here: it listens to every page's
 * errors and requests, for which the browser takes the scripts apart a second time. That doubles the work of a start.
 */
export async function openUnwatched({ profile, url, offline, slowness, script }: Opening): Promise<number> {
  const flags = ['--headless', '--no-sandbox', '--no-first-run', '--disable-background-networking', leanChromium]
  // A proxy that isn't there cuts off the service worker too.
  if (offline) flags.push('--proxy-server=127.0.0.1:1', '--proxy-bypass-list=<-loopback>')
  // Without an address the browser would load its own start page beside the app.
  flags.push('--remote-debugging-pipe', `--user-data-dir=${profile}`, 'about:blank')
  const browser = spawn(process.env.CHROMIUM!, flags, {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
    timeout: 60_000,
  })
  const ended = once(browser, 'exit')
  const ask = talkOver(browser.stdio[3] as Writable, browser.stdio[4] as Readable, ended)
  try {
    const { targetId } = await ask('Target.createTarget', { url: 'about:blank' })
    const { sessionId } = await ask('Target.attachToTarget', { targetId, flatten: true })
    const tell = (method: string, params = {}) => ask(method, params, sessionId)
    const device = `Object.defineProperties(navigator, { standalone: { value: true }, onLine: { value: ${!offline} } })`
    await tell('Page.enable')
    await tell('Page.addScriptToEvaluateOnNewDocument', { source: `${device}; ${script}` })
    await tell('Emulation.setDeviceMetricsOverride', { width: 390, height: 844, deviceScaleFactor: 1, mobile: true })
    await tell('Emulation.setTouchEmulationEnabled', { enabled: true })
    await tell('Emulation.setCPUThrottlingRate', { rate: slowness })
    await tell('Page.navigate', { url })
    for (;;) {
      // The empty page may still be the one that answers.
      const answer = await tell('Runtime.evaluate', { expression: 'window.reaction', awaitPromise: true })
      if (typeof answer?.result.value === 'number') return answer.result.value
    }
  } finally {
    await ask('Browser.close').catch(() => undefined)
    await ended
  }
}

/** The browser's own protocol: messages of JSON, each ended by a zero. */
function talkOver(toBrowser: Writable, fromBrowser: Readable, ended: Promise<unknown>) {
  const waiting: ((result: unknown) => void)[] = []
  let rest = ''
  toBrowser.on('error', () => undefined)
  fromBrowser.setEncoding('utf8').on('data', (text: string) => {
    const messages = (rest + text).split('\0')
    rest = messages.pop()!
    for (const { id, result } of messages.map((message) => JSON.parse(message))) waiting[id - 1]?.(result)
  })
  return (method: string, params = {}, sessionId?: string) =>
    new Promise<any>((resolve, reject) => {
      toBrowser.write(`${JSON.stringify({ id: waiting.push(resolve), method, params, sessionId })}\0`)
      void ended.then(() => reject(new Error(`The browser ended before it answered ${method}.`)))
    })
}
