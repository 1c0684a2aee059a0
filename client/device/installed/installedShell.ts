import { browserShell } from '../browserShell.ts'
import type { ShellHalf } from '../DeviceShellService.ts'
import { keepValues } from '../keepValues.ts'
import { toFileName } from '../toFileName.ts'
import { keepForOffline } from './keepForOffline.ts'
import { speech } from './speech.ts'

/** Apart from the application's store, which a backup overwrites. */
const identity = keepValues('device', 'identity')

/** What a phone or tablet offers to the web app on its home screen. */
export const installedShell: ShellHalf = {
  ...browserShell,
  ...speech,

  async start() {
    await Promise.allSettled([lockOrientation('portrait'), keepForOffline()])
  },

  getDeviceId: () => identity.change<string>('id', (kept) => kept ?? crypto.randomUUID()),
  readSecret: async (name) => (await identity.read<string>(`secret ${name}`)) ?? undefined,
  writeSecret: (name, value) => identity.write(`secret ${name}`, value),
  getSimInfo: () => Promise.resolve({ isUntold: true }),

  scanCode: async (settings) => (await import('./scanCode.ts')).scanCode(settings),
  // The phone's own camera program opens only right after a tap, and a clock first waits for the position.
  takePhoto: async ({ direction }) => (await import('../takeWithWebcam.ts')).takeWithWebcam(direction),
  getPrinterLinks: async () => (await import('./findPrinterLinks.ts')).findPrinterLinks(),
  shareFile,
  lockOrientation,
}

async function shareFile(file: Blob, name: string): Promise<void> {
  const title = toFileName(name)
  const files = [new File([file], title, { type: file.type })]
  if (!navigator.canShare?.({ files })) return browserShell.saveFileToDevice(file, name)
  try {
    await navigator.share({ title, files })
  } catch (failure) {
    // The user may close the sheet. A browser won't open it when the file took too long after his tap.
    if ((failure as Error).name !== 'AbortError') await browserShell.saveFileToDevice(file, name)
  }
}

async function lockOrientation(orientation: 'portrait' | 'landscape'): Promise<void> {
  // iOS has no lock, and some tablets refuse it.
  const held = screen.orientation as { lock?(way: string): Promise<void> } | undefined
  await held?.lock?.(`${orientation}-primary`).catch(() => undefined)
}
