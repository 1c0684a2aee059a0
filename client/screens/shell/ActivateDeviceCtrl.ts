import { ExtendedUser } from '../../../common/actions/access/user.ts'
import { logout } from '../../core/logout.ts'
import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { randomText } from '../../core/randomText.ts'
import { root } from '../../core/root.ts'
import { Screen } from '../../core/screen.ts'
import { store } from '../../core/store.ts'
import { t } from '../../core/translations.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import { resource } from '../../core/resource.ts'
import type LoginCtrl from './LoginCtrl.ts'

const user = resource(ExtendedUser)

/** Binds this phone to the user who is signing in, by a one-time password that goes to his phone number. */
export default class ActivateDeviceCtrl extends Screen {
  /** 1 asks for phone number and device name, 2 for the password. */
  currentTab = 1
  setDevice = { inputPhoneNumber: '', inputDeviceName: '' }
  otp = { inputOtp: '' }
  /** The last number typed was one. */
  isPhoneValid = true
  /** Serial that the phone will carry. */
  serial = String(root.viewParams.user_device)
  /** Nothing while the user's record is unknown. */
  compId: number | null = null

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

  /** Stores number and name and has a one-time password sent. */
  async saveUserPhoneNumber(): Promise<void> {
    const { inputPhoneNumber, inputDeviceName } = this.setDevice
    if (!inputDeviceName.trim()) return refuse(t('Device Name Cannot Be Blank!'))
    if (!inputPhoneNumber)
      return refuse(t(this.isPhoneValid ? 'Phone Number Cannot Be Blank!' : 'Phone number you entered is not valid'))
    await this.#try(async () => {
      demand(await user.setInAppPhoneNumber({ user_hphone: inputPhoneNumber, user_device_name: inputDeviceName }))
      demand(await user.getInAppOtp())
      await store.saveSerialNumber(this.serial)
      // The backup is a convenience: without it the binding goes on.
      await store.setRealtimeStorage({ sn: this.serial }).catch(() => undefined)
      this.otp.inputOtp = ''
      this.currentTab = 2
    })
  }

  async validateOtp(): Promise<void> {
    const { inputOtp } = this.otp
    if (!inputOtp) return refuse(t('{{field}}: cannot be blank!', { field: t('OTP number') }))
    await this.#try(async () => {
      demand(await user.inAppValidateOtp({ inputOtp, user_device: this.serial }))
      await store.removeSkipMobileClockin()
      await this.#finish()
    })
  }

  /** Back to the first step, whose button sends a new password. */
  async resendOtp(): Promise<void> {
    await this.#try(async () => {
      const { user_hphone, user_device_name } = await user.getDevice()
      this.currentTab = 1
      this.setDevice = { inputPhoneNumber: user_hphone ?? '', inputDeviceName: user_device_name ?? '' }
    })
  }

  /** Goes on without binding; this phone then can't clock in. */
  async skipActivate(): Promise<void> {
    await this.#try(async () => {
      await store.saveSkipMobileClockin(`${this.compId}:${randomText(20)}`)
      await this.#finish()
    })
  }

  async #finish() {
    modalHelper.close(this.context.modalName)
    await (this.context.opener as LoginCtrl).goToMainPage()
  }

  async #try(work: () => Promise<void>) {
    await whileLoading(work).catch((failure: unknown) => notyHelper.displayError(failure, t))
  }
}

/** Tells what is missing; the user can go on typing. */
const refuse = (text: string): void => notyHelper.notify(text, 'error', { modal: false })

/** A refusal that comes as a reply counts as a failure. */
function demand({ result, message }: { result: boolean; message?: string }): void {
  if (!result) throw new Error(message)
}
