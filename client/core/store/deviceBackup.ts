import { deviceShell } from '../../device/deviceShell.ts'
import { config, isSafeAddress } from '../config.ts'
import { exchange, send } from '../http.ts'
import { read, write } from './device.ts'
import { sessionRecords } from './sessionRecords.ts'

/** What a phone leaves with the service, so that it finds its session again after the browser's storage was cleared. */
export interface DeviceSnapshot {
  comps: string | null
  lastComp: number | string | null
  bt: string | null
  mset: number | null
  sn: string | null
  localMenus: string | null
  apiHost: string | null
}

const keys = {
  comps: 'companies',
  lastComp: 'lastLoginCompany',
  sn: 'VSN',
  bt: 'BT',
  mset: 'MSET',
  localMenus: 'localMenus',
} as const
const secretName = 'backupSecret'
/** Milliseconds that a sign-in or sign-out waits for the service to take the backup. */
const patience = 5000

export const deviceBackup = {
  /** The device's own record; nothing when it holds none. */
  async getLocalForKeyChain(): Promise<DeviceSnapshot | undefined> {
    const fields = await Promise.all(
      Object.entries(keys).map(async ([field, key]) => [field, await read(key)] as const),
    )
    if (fields.every(([, value]) => value === null)) return undefined
    return { ...(Object.fromEntries(fields) as unknown as DeviceSnapshot), apiHost: localStorage.getItem('apiHost') }
  },

  /**
   * Writes a record into the store: null empties a key, an absent field leaves it alone. A phone that has a serial keeps
   * it.
   */
  async setLocalForKeyChain(snapshot: Partial<DeviceSnapshot> | undefined): Promise<void> {
    if (!snapshot) return
    for (const field of Object.keys(keys) as (keyof typeof keys)[]) {
      if (snapshot[field] === undefined) continue
      // Companies at other servers may know the phone by the serial that it has.
      if (field === 'sn' && (await read(keys.sn))) continue
      await write(keys[field], snapshot[field])
    }
    if (snapshot.apiHost && isSafeAddress(snapshot.apiHost)) config.apiHost = snapshot.apiHost
  },

  /** Takes the service's record of this device into the store and answers it; a device without its secret has none. */
  async getRealtimeStorage(): Promise<Partial<DeviceSnapshot>> {
    const secret = await deviceShell.readSecret(secretName)
    if (!secret) return {}
    const path = `/public/api/storage/get/device/${encodeURIComponent(await deviceShell.getDeviceId())}`
    const snapshot = await send<Partial<DeviceSnapshot>>({ method: 'GET', path, headers: proof(secret) })
    await deviceBackup.setLocalForKeyChain(snapshot)
    return snapshot
  },

  /**
   * Leaves the device's record with the service, with other values where given, and answers what the service keeps. Nobody
   * is asked to try again: whoever signs out without a connection would leave his page standing.
   */
  async setRealtimeStorage(values: Partial<DeviceSnapshot> = {}): Promise<Partial<DeviceSnapshot> | undefined> {
    const secret = await deviceShell.readSecret(secretName)
    const snapshot = await deviceBackup.getLocalForKeyChain()
    if (!secret || !snapshot) return undefined
    const { issuer = config.apiHost } = (await sessionRecords.getSignIn()) ?? {}
    const withheld = issuer !== config.apiHost && { bt: null, mset: null }
    const body = JSON.stringify({ ...snapshot, ...values, ...withheld, uuid: await deviceShell.getDeviceId() })
    const path = '/public/api/storage/set/device'
    const sent = { method: 'POST', path, body, contentType: 'application/json', patience } as const
    return (await exchange(sent, proof(secret))) as Partial<DeviceSnapshot>
  },

  /** Keeps the secret that the service issued at sign-in. */
  keepBackupSecret: (secret: string): Promise<void> => deviceShell.writeSecret(secretName, secret),
}

const proof = (secret: string) => ({ 'Device-Secret': secret })
