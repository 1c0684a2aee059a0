import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { randomText } from '../../core/randomText.ts'
import { redirect, reload } from '../../core/router.ts'
import { localDBService } from '../../core/localDBService.ts'
import { loadOwnParts, t } from '../../core/translations.ts'
import { DeviceActivation } from '../shell/DeviceActivation.ts'
import type MyProfileCtrl from './MyProfileCtrl.ts'
import { readSim } from '../shell/readSim.ts'

/** Binds this phone to the user from his profile. */
export default class MyProfileDeviceActivationCtrl extends DeviceActivation {
  simNotFound = false

  override async open(): Promise<void> {
    const { user_hphone, user_device, user_device_name, user_login } = (this.context.opener as MyProfileCtrl).user!
    const [sim, serial] = await Promise.all([
      readSim(),
      localDBService.getSerialNumber(),
      loadOwnParts(this, ['Login']),
    ])
    this.simNotFound = !sim
    if (!sim) return notyHelper.notify(t('No Sim detected'), 'error')
    // The bound phone that only has to lose its skip mark keeps its serial: it isn't counted as a change.
    this.serial = serial && serial === user_device ? serial : randomText(20)
    Object.assign(this.setDevice, {
      inputPhoneNumber: user_hphone ?? '',
      inputDeviceName: user_device_name || user_login,
    })
  }

  closeDeviceActivateModal(): void {
    modalHelper.close(this.context.modalName)
  }

  protected finish(): void {
    this.closeDeviceActivateModal()
    const { clockPath } = this.context.opener as MyProfileCtrl
    if (clockPath) redirect(clockPath)
    else reload()
  }
}
