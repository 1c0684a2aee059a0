/*
 * Prepares the binding of this phone and leads the user on when it is done. `open` reads the card,
 * then fills in phone number and device name from the opener's profile; `finish` closes the modal
 * and navigates. The opener must be a profile screen whose `user` is loaded.
 */
import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { redirect, reload } from '../../core/router.ts'
import { loadOwnParts, t } from '../../core/translations.ts'
import { DeviceActivation } from '../shell/DeviceActivation.ts'
import type MyProfileCtrl from './MyProfileCtrl.ts'
import { findSerial, readSim } from '../shell/readSim.ts'

/** Binds this phone to the user from his profile. */
export default class MyProfileDeviceActivationCtrl extends DeviceActivation {
  simNotFound = false

  override async open(): Promise<void> {
    const { user_hphone, user_device_name, user_login } = (this.context.opener as MyProfileCtrl).user!
    const [sim] = await Promise.all([readSim(), loadOwnParts(this, ['Login'])])
    this.simNotFound = !sim
    if (!sim) return notyHelper.notify(t('No Sim detected'), 'error')
    this.serial = await findSerial(sim)
    // An empty device name falls back to the login as well, because of `||`.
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
    // Without a clock to return to, the page is reloaded, so that the profile is opened afresh.
    const { clockPath } = this.context.opener as MyProfileCtrl
    if (clockPath) redirect(clockPath)
    else reload()
  }
}
