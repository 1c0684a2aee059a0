import { logout } from '../../core/logout.ts'
import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { randomText } from '../../core/randomText.ts'
import { root } from '../../core/root.ts'
import type { Screen } from '../../core/screen.ts'
import { store } from '../../core/store.ts'
import { t } from '../../core/translations.ts'
import { deviceShell } from '../../device/deviceShell.ts'
import { entityResource } from '../../resources/resource.ts'
import { send } from '../../core/http.ts'

/**
 * True when the signed-in user may go on with this phone: it is bound to him, or he has skipped the binding.
 * Else the phone's owner is named and the user signed out, or the binding opens and leads on by itself.
 */
export async function mayPhoneSignIn(screen: Screen, login: string): Promise<boolean> {
  const { user_device: bound } = await send<{ user_device?: string }>({ method: 'GET', path: '/api/User/Device/GetUserDevice' })
  const sim = await deviceShell.getSimInfo()
  const hasSim = sim?.countryCode || sim?.mcc || sim?.mnc
  if (hasSim && (await store.getSkipMobileClockin())) return true
  const serial = hasSim ? await store.getSerialNumber() : null
  if (serial && serial === bound) {
    await store.setRealtimeStorage({ sn: serial }).catch(() => undefined)
    return true
  }
  const ownSerial = root.Android ? sim?.simSerialNumber : undefined
  if (hasSim && !serial && ownSerial && ownSerial === bound) return true
  await bindPhone(screen, login, hasSim ? ownSerial || randomText(20) : 'noSim')
  return false
}

async function bindPhone(screen: Screen, login: string, serial: string): Promise<void> {
  const attributes = ['user_no', 'user_login', 'user_hphone', 'user_device']
  const { data } = await entityResource('User', ['user_no']).getSelectOptions({ attributes, where: { user_device: serial } })
  const [owner] = data
  if (owner) {
    const text = `${t('This device has been activated by user')} ${String(owner.user_login)} ${t('.If you would like to login with another user, please contact HR')}`
    return notyHelper.notify(text, 'alert', { timeout: false, buttons: [{ text: t('Close'), press: () => void logout() }] })
  }
  root.viewParams = { user_device: serial, redirectTo: 'main', user_login: login }
  modalHelper.showModal({ id: 'activateDeviceModal', templateUrl: 'ActivateDeviceModalView', controller: 'ActivateDeviceCtrl', opener: screen })
}
