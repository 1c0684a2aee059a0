import { BleClient } from '@capacitor-community/bluetooth-le'
import { BarcodeScanner } from '@capacitor-mlkit/barcode-scanning'
import { Geolocation } from '@capacitor/geolocation'
import type { LocationAccess, PositionFailure, PositionReading, PositionSettings } from '../DeviceShellService.ts'
import { Refusal } from '../Refusal.ts'

export async function readPosition({ timeout, isPrecise, maximumAge }: PositionSettings): Promise<PositionReading> {
  try {
    const { coords, timestamp } = await Geolocation.getCurrentPosition({
      timeout,
      maximumAge,
      enableHighAccuracy: isPrecise,
    })
    return { latitude: coords.latitude, longitude: coords.longitude, accuracy: coords.accuracy, time: timestamp }
  } catch (failure) {
    const { code, message } = failure as { code?: string; message: string }
    const number = codes[code ?? ''] ?? 2
    throw { code: number, message: number === 1 ? new Refusal('position').message : message } satisfies PositionFailure
  }
}

export async function getLocationAccess(): Promise<LocationAccess> {
  try {
    const { location } = await Geolocation.checkPermissions()
    if (location.startsWith('prompt')) return 'not asked'
    return location === 'granted' ? 'in use' : 'denied'
  } catch (failure) {
    if ((failure as { code?: string }).code === servicesOff) return 'off'
    throw failure
  }
}

/** The position's own plug-in opens no settings; two others do. */
export const openLocationSettings = (page: 'application' | 'device'): Promise<void> =>
  page === 'device' ? BleClient.openLocationSettings() : BarcodeScanner.openSettings()

const servicesOff = 'OS-PLUG-GLOC-0007'

/** The plug-in's failures that browsers number otherwise than "unknown". */
const codes: Record<string, number> = {
  'OS-PLUG-GLOC-0003': 1, // permission denied
  'OS-PLUG-GLOC-0008': 1, // use restricted
  'OS-PLUG-GLOC-0009': 1, // refused to switch location on
  'OS-PLUG-GLOC-0010': 3,
}
