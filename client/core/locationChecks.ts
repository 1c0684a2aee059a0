import { deviceShell } from '../device/deviceShell.ts'
import type { LocationAccess, PositionFailure } from '../device/DeviceShellService.ts'
import { notyHelper } from './notices.ts'
import { root } from './root.ts'
import { t } from './translations.ts'

export interface LocationCheck {
  success: boolean
  status: string
}

/** The checks beside `geoLocationService`. They talk to the user, which the device itself doesn't. */
export const locationChecks = {
  /** Sees to it that the device's location services are on, then checks the user's consent. */
  async checkPermission(): Promise<LocationCheck> {
    const access = await deviceShell.getLocationAccess().catch((failure: Error) => {
      throw { success: false, status: `error: ${failure.message}` } satisfies LocationCheck
    })
    if (access !== 'off') return judge(access)
    await ask('Location Service is turned off, please turn on', ['OK'])
    // Only Android lets an application ask for them.
    if (!root.Android) throw { success: false, status: 'denied' } satisfies LocationCheck
    try {
      await askForPosition()
      return { success: true, status: 'requested' }
    } catch (failure) {
      const isRefused = (failure as PositionFailure).code === 1
      if (!isRefused && (await ask(switchByHand, ['Yes', 'No'])) === 'Yes') openSettings('device')
      throw failure
    }
  },

  /** Asks for the user's consent where he wasn't asked yet, and leads him to the settings where he has refused it. */
  checkAuthorization: async (): Promise<LocationCheck> => judge(await deviceShell.getLocationAccess()),

  getLocationSetting: (): void => openSettings('application'),

  /** Watches the position until the first reading or the first failure, and answers that. */
  watchLocation: (timeout: number): Promise<GeolocationPosition | GeolocationPositionError> =>
    new Promise((resolve) => {
      const end = (first: GeolocationPosition | GeolocationPositionError) => {
        void locationChecks.clearWatch(watch)
        resolve(first)
      }
      const watch = navigator.geolocation.watchPosition(end, end, { timeout })
    }),

  async clearWatch(watch: number): Promise<true> {
    navigator.geolocation.clearWatch(watch)
    return true
  },
}

const switchByHand =
  "Failed to automatically set Location Mode to 'High Accuracy'. Would you like to switch to the Location Settings page and do this manually?"

async function judge(access: LocationAccess): Promise<LocationCheck> {
  if (access === 'always' || access === 'in use') return { success: true, status: `granted (${access})` }
  if (access === 'not asked') {
    const isRefused = await askForPosition().then(
      () => false,
      ({ code }: PositionFailure) => code === 1,
    )
    return isRefused ? { success: false, status: 'denied' } : { success: true, status: 'authorized' }
  }
  if (access !== 'denied') return { success: false, status: 'unknown' }
  locationChecks.getLocationSetting()
  return { success: false, status: 'setting' }
}

/** A device puts its questions when a precise position is asked for. */
const askForPosition = () => deviceShell.readPosition({ timeout: 10_000, isPrecise: true, maximumAge: 60_000 })

function openSettings(page: 'application' | 'device') {
  deviceShell.openLocationSettings(page).catch((failure: unknown) => notyHelper.displayError(failure, t))
}

const ask = (text: string, answers: string[]) =>
  new Promise<string>((resolve) => {
    const buttons = answers.map((answer) => ({ text: t(answer), press: () => resolve(answer) }))
    notyHelper.notify(t(text), 'warning', { timeout: false, insists: true, buttons })
  })
