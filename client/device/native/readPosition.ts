import { Geolocation } from '@capacitor/geolocation'
import type { PositionFailure, PositionReading, PositionSettings } from '../DeviceShellService.ts'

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
    throw { code: codes[code ?? ''] ?? 2, message } satisfies PositionFailure
  }
}

/** The plug-in's failures that browsers number otherwise than "unknown". */
const codes: Record<string, number> = {
  'OS-PLUG-GLOC-0003': 1, // permission denied
  'OS-PLUG-GLOC-0008': 1, // use restricted
  'OS-PLUG-GLOC-0009': 1, // refused to switch location on
  'OS-PLUG-GLOC-0010': 3,
}
