import { ExtendedUser } from '../../../common/actions/access/user.ts'
import { forgetUser, logout } from '../../core/logout.ts'
import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { readUserDevice } from '../../core/readUserDevice.ts'
import { root } from '../../core/root.ts'
import type { Screen } from '../../core/screen.ts'
import { localDBService } from '../../core/localDBService.ts'
import { t } from '../../core/translations.ts'
import { resource } from '../../core/resource.ts'
import { findSerial, readSim } from './readSim.ts'

/**
 * True when the signed-in user may go on with this phone: it is bound to him, or he has skipped the binding.
 * Else the phone's owner is named and the user signed out, or the binding opens and leads on by itself.
 */
export async function mayPhoneSignIn(screen: Screen, login: string): Promise<boolean> {
  const { user_device: bound } = await readUserDevice()
  const sim = await readSim()
  if (sim && (await localDBService.getSkipMobileClockin())) return true
  const serial = sim ? await localDBService.getSerialNumber() : null
  if (serial && serial === bound) {
    await localDBService.setRealtimeStorage({ sn: serial }).catch(() => undefined)
    return true
  }
  const candidate = sim ? await findSerial(sim) : 'noSim'
  if (sim && !serial && root.Android && candidate === bound) return true
  await checkDeviceActivation(screen, login, candidate)
  return false
}

async function checkDeviceActivation(screen: Screen, login: string, candidate: string) {
  const { user_login: owner } = await resource(ExtendedUser).findDeviceOwner({ user_device: candidate })
  if (owner) await refuse(owner)
  else bindPhone(screen, login, candidate)
}

async function refuse(owner: string): Promise<void> {
  // An app that is left on the notice would start as his the next time, whoever opens it.
  await forgetUser()
  const text = `${t('This device has been activated by user')} ${owner} ${t('.If you would like to login with another user, please contact HR')}`
  notyHelper.notify(text, 'alert', { timeout: false, buttons: [{ text: t('Close'), press: () => void logout() }] })
}

function bindPhone(screen: Screen, login: string, serial: string): void {
  root.viewParams = { user_device: serial, redirectTo: 'main', user_login: login }
  modalHelper.showModal({
    id: 'activateDeviceModal',
    templateUrl: 'ActivateDeviceModalView',
    controller: 'ActivateDeviceCtrl',
    opener: screen,
  })
}
