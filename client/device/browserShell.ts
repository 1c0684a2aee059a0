import { takenPictures } from '../../common/rules/takenFiles.ts'
import type {
  LocationAccess,
  PhotoSettings,
  PositionFailure,
  PositionReading,
  PositionSettings,
  ShellHalf,
} from './DeviceShellService.ts'
import { keepForOffline } from './installed/keepForOffline.ts'
import { isInstalledWindow } from './isInstalledWindow.ts'
import { keepAwake } from './keepAwake.ts'
import { Refusal } from './Refusal.ts'
import { toFileName } from './toFileName.ts'
import { Unsupported } from './Unsupported.ts'

const refuse = () => Promise.reject(new Error('This works only in the mobile application.'))

/** What a browser offers. */
export const browserShell: ShellHalf = {
  // A tab is left as it is.
  start: () => (isInstalledWindow() ? keepForOffline() : Promise.resolve()),
  getDeviceId: refuse,
  getSimInfo: () => Promise.resolve(undefined),
  isConnected: () => Promise.resolve(navigator.onLine),
  scanCode: refuse,
  readSecret: () => Promise.resolve(undefined),
  writeSecret: refuse,
  takePhoto,
  choosePhoto: () => askForPicture(),
  readPosition,
  getLocationAccess,
  // No page may open them, so the user is told the way.
  openLocationSettings: () => Promise.reject(new Refusal('position')),
  saveFileToDevice,
  // A desktop has no share sheet that takes files from every browser.
  shareFile: saveFileToDevice,
  getPrinterLinks: () => Promise.reject(new Unsupported()),
  canRecognizeSpeech: () => Promise.resolve(false),
  recognizeSpeech: refuse,
  stopListening: () => Promise.resolve(),
  lockOrientation: () => Promise.resolve(),
  keepAwake,
}

async function saveFileToDevice(file: Blob, name: string): Promise<void> {
  const address = URL.createObjectURL(file)
  Object.assign(document.createElement('a'), { href: address, download: toFileName(name) }).click()
  // The browser reads the address after the click has returned.
  setTimeout(() => URL.revokeObjectURL(address), 60_000)
}

async function takePhoto({ direction }: PhotoSettings): Promise<Blob> {
  // The camera program of a phone does better than a page can.
  if (!navigator.mediaDevices || matchMedia('(hover: none) and (pointer: coarse)').matches)
    return askForPicture(direction)
  const { takeWithWebcam } = await import('./takeWithWebcam.ts')
  return takeWithWebcam(direction)
}

/** Lets the user choose a picture; with a direction, phones open their camera. */
function askForPicture(direction?: PhotoSettings['direction']): Promise<Blob> {
  const input = Object.assign(document.createElement('input'), { type: 'file', accept: takenPictures })
  if (direction) input.setAttribute('capture', direction === 'BACK' ? 'environment' : 'user')
  return new Promise((resolve, reject) => {
    input.onchange = () => (input.files?.[0] ? resolve(input.files[0]) : reject(new Error('Selection cancelled.')))
    input.oncancel = () => reject(new Error('Selection cancelled.'))
    input.click()
  })
}

function readPosition({ timeout, isPrecise, maximumAge }: PositionSettings): Promise<PositionReading> {
  return new Promise((resolve, reject) => {
    navigator.geolocation.getCurrentPosition(
      ({ coords, timestamp }) =>
        resolve({ latitude: coords.latitude, longitude: coords.longitude, accuracy: coords.accuracy, time: timestamp }),
      ({ code, message }) =>
        reject({ code, message: code === 1 ? new Refusal('position').message : message } satisfies PositionFailure),
      { timeout, maximumAge, enableHighAccuracy: isPrecise },
    )
  })
}

async function getLocationAccess(): Promise<LocationAccess> {
  if (!navigator.geolocation) return 'off'
  const { state } = await navigator.permissions.query({ name: 'geolocation' })
  return ({ prompt: 'not asked', denied: 'denied', granted: 'in use' } as const)[state] ?? 'unknown'
}
