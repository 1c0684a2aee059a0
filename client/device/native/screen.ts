import { KeepAwake } from '@capacitor-community/keep-awake'
import { ScreenOrientation } from '@capacitor/screen-orientation'
import type { ShellHalf } from '../DeviceShellService.ts'

export const lockOrientation: ShellHalf['lockOrientation'] = (orientation) =>
  ScreenOrientation.lock({ orientation: `${orientation}-primary` }).catch(() => undefined)

export const keepAwake: ShellHalf['keepAwake'] = (isOn) =>
  (isOn ? KeepAwake.keepAwake() : KeepAwake.allowSleep()).catch(() => undefined)
