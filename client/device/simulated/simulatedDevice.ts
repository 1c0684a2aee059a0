import { phone } from './phone.ts'
import { plugIns } from './plugIns.ts'

/**
 * A phone for tests and for trying things out. It takes the place of the device shell's native side, so everything
 * above it runs as on a real phone. Journeys and the browser's console find it as `simulatedDevice`.
 */
export const simulatedDevice = phone

async function run(
  plugIn: string,
  method: string,
  options: object | undefined,
  report: (data: unknown) => void = () => undefined,
) {
  const failure = phone.failures[`${plugIn}.${method}`]
  if (failure) throw new Error(failure)
  return plugIns[plugIn]![method]!(options ?? {}, report)
}

const isIOS = /iPhone|iPad/.test(globalThis.navigator?.userAgent ?? '')

// What the device shell puts into the page.
Object.assign(globalThis, {
  simulatedDevice,
  ...(isIOS ? { webkit: { messageHandlers: { bridge: {} } } } : { androidBridge: {} }),
  Capacitor: {
    PluginHeaders: Object.entries(plugIns).map(([name, calls]) => ({
      name,
      methods: Object.keys(calls).map((method) => ({
        name: method,
        rtype: method === 'addListener' ? 'callback' : 'promise',
      })),
    })),
    nativePromise: run,
    nativeCallback: run,
  },
})
