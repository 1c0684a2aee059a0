import { ExtendedUser } from '../../../common/actions/access/user.ts'
import { logout } from '../../core/logout.ts'
import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { randomText } from '../../core/randomText.ts'
import { root } from '../../core/root.ts'
import { localDBService } from '../../core/localDBService.ts'
import { t } from '../../core/translations.ts'
import { tryCall } from '../../core/tryCall.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import { resource } from '../../core/resource.ts'
import { DeviceActivation } from './DeviceActivation.ts'
import type LoginCtrl from './LoginCtrl.ts'

const user = resource(ExtendedUser)

/** Binds this phone to the user who is signing in. */
export default class ActivateDeviceCtrl extends DeviceActivation {
  override serial = String(root.viewParams.user_device)
  /** Nothing while the user's record is unknown. */
  compId: number | null = null
  #isAnswered = false

  get simNotFound(): boolean {
    return this.serial === 'noSim'
  }

  override async open(): Promise<void> {
    if (this.simNotFound) return notyHelper.notify(t('No Sim detected'), 'error')
    const device = await whileLoading(() => user.getDevice())
    this.compId = device.comp_id ?? null
    if (device.user_device) this.#askToRebind()
    else this.setDevice.inputDeviceName = String(root.viewParams.user_login)
  }

  /** Whoever closes the page without an answer sees the sign-in again, and takes himself for signed out. */
  override close(): void {
    super.close()
    if (!this.#isAnswered) void logout()
  }

  #askToRebind() {
    const cancel = () => {
      modalHelper.close(this.context.modalName)
      void logout()
    }
    const text = t('This user has been activated. If you would like to change your device, please click Next')
    const buttons = [
      { text: t('Next'), press: () => undefined },
      { text: t('Cancel'), press: cancel },
    ]
    notyHelper.notify(text, 'alert', { timeout: false, buttons })
  }

  /** Goes on without binding; this phone then can't clock in. */
  async skipActivate(): Promise<void> {
    await tryCall(async () => {
      await localDBService.saveSkipMobileClockin(`${this.compId}:${randomText(20)}`)
      await this.finish()
    })
  }

  protected async finish(): Promise<void> {
    this.#isAnswered = true
    modalHelper.close(this.context.modalName)
    await (this.context.opener as LoginCtrl).goToMainPage()
  }
}
