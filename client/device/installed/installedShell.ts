import { browserShell } from '../browserShell.ts'
import type { ShellHalf } from '../DeviceShellService.ts'
import { speech } from './speech.ts'

/** What a phone or tablet offers to the web app on its home screen. */
export const installedShell: ShellHalf = {
  ...browserShell,
  ...speech,
  lockOrientation,
}

async function lockOrientation(orientation: 'portrait' | 'landscape'): Promise<void> {
  // iOS has no lock, and some tablets refuse it.
  const held = screen.orientation as { lock?(way: string): Promise<void> } | undefined
  await held?.lock?.(`${orientation}-primary`).catch(() => undefined)
}
