import type { UserDevice } from '../../../common/actions/access/user.ts'
import { read, remove, write } from './device.ts'

export interface TokenCheckResult {
  /** A token is stored and hasn't run out. */
  result: boolean
  /** Company id, a colon and the access token. */
  bearerToken: string | null
  expiryDate: Date
}

/** Where the stored tokens come from and whose they are. */
export interface SignIn {
  /** Server address. */
  issuer: string
  /** Company id, a colon and the login name; a clock station has none. */
  holder: string
  /** The company's name, for a station. */
  company?: string
}

/** A user's device record with the instant at which the service answered it. */
interface KeptDevice {
  device: UserDevice
  readAt: number
}

/** The company id in front of a stored token. */
export const companyOf = (token: string | null): number => Number.parseInt(token ?? '', 10)

/**
 * The session, the language and what binds a phone to its user. A clock station has a session of its own: `place` stands
 * before the keys of its records.
 */
export const sessionRecords = {
  /** Keeps the token text with its lifetime in seconds. */
  async saveBearerToken(token: string, lifetime: number, place = ''): Promise<void> {
    const expiry = Date.now() + 1000 * lifetime
    await write(`${place}BT`, token)
    await write(`${place}MSET`, expiry)
  },

  /** Looks at the stored token. Rejects when the store can't be read: that tells of no session's end. */
  async getBearerToken(place = ''): Promise<TokenCheckResult> {
    const [bearerToken, expiry] = await Promise.all([read<string>(`${place}BT`), read<number>(`${place}MSET`)])
    const expiryDate = new Date(expiry ?? 0)
    return { result: Boolean(bearerToken) && expiryDate.getTime() > Date.now(), bearerToken, expiryDate }
  },

  /** Keeps the refresh text: company id, a colon and the refresh token. */
  setRefreshToken: (text: string, place = ''): Promise<void> => write(`${place}RT`, text),
  getRefreshToken: (place = ''): Promise<string | null> => read<string>(`${place}RT`),

  setSignIn: (signIn: SignIn, place = ''): Promise<void> => write(`${place}SI`, signIn),
  getSignIn: (place = ''): Promise<SignIn | null> => read<SignIn>(`${place}SI`),

  /** Place of the clock station that was opened last and not left; empty when there is none. */
  setLastStation: (place: string): Promise<void> => write('STATION', place),
  getLastStation: (): Promise<string> =>
    read<string>('STATION').then(
      (place) => place ?? '',
      () => '',
    ),

  setUserDevice: (kept: KeptDevice): Promise<void> => write('UDEV', kept),
  getUserDevice: (): Promise<KeptDevice | null> => read<KeptDevice>('UDEV').catch(() => null),

  /** Ends the session on this device. */
  async deleteUserData(place = ''): Promise<void> {
    for (const key of ['BT', 'RT', 'MSET', 'SI', 'UDEV']) await remove(place + key)
  },

  /** What the support console's sign-in answered. */
  setSupportAccesss: (access: unknown): Promise<void> => write('SPAS', access),
  getSupportAccesss: <T>(): Promise<T | null> => read<T>('SPAS'),

  setLang: (code: string): Promise<void> => write('lang', code),
  getLang: (): Promise<string | null> => read<string>('lang').catch(() => 'en'),

  /** Serial under which this phone is bound to its user. */
  saveSerialNumber: (serial: string): Promise<void> => write('VSN', serial),
  getSerialNumber: (): Promise<string | null> => read<string>('VSN'),
  removeSerialNumber: (): Promise<void> => remove('VSN'),

  /** Mark that lets a phone sign in without being bound. */
  saveSkipMobileClockin: (mark: string): Promise<void> => write('SKM', mark),
  getSkipMobileClockin: (): Promise<string | null> => read<string>('SKM'),
  removeSkipMobileClockin: (): Promise<void> => remove('SKM'),
}
