import { deviceShell } from './deviceShell.ts'
import type { PositionFailure, PositionReading } from './DeviceShellService.ts'
import { rightTime } from './rightTime.ts'

export type PositionResult =
  ({ success: true } & PositionReading) | ({ success: false; latitude: 0; longitude: 0 } & PositionFailure)

/** Milliseconds since an earlier reading that may serve in place of a new one. */
const maximumAge = 3000
/** The clocks of satellites, device and service may differ by this much. */
const clockDifference = 60_000

export const geoLocationService = {
  /**
   * Reads the position once, within a time in milliseconds. A device that knows no position, or only an old one,
   * answers why.
   */
  async getCurrentPosition(timeout: number, isPrecise = true): Promise<PositionResult> {
    // A reading bears the time of the satellites or of the device, whose clock may be wrong.
    const oldest = Math.min(Date.now(), rightTime.now()) - maximumAge - clockDifference
    try {
      const reading = await deviceShell.readPosition({ timeout, isPrecise, maximumAge })
      // Some devices answer what they last knew, whatever age was asked for.
      if (reading.time < oldest) return fail({ code: 2, message: 'The device knows only an old position.' })
      return { success: true, ...reading }
    } catch (failure) {
      const { code, message } = failure as Partial<PositionFailure>
      // Whatever has no number is no answer of the device.
      if (typeof code !== 'number') throw failure
      return fail({
        code,
        message: [1, 2, 3].includes(code) && message ? message : 'Unknown error, please check your location service',
      })
    }
  },
}

/** What tells the user how to allow his position, when it is blocked; else empty. */
export const adviceOf = (found: PositionResult): string => (!found.success && found.code === 1 ? found.message : '')

const fail = (failure: PositionFailure): PositionResult => ({ success: false, latitude: 0, longitude: 0, ...failure })
