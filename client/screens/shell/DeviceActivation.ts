import { ExtendedUser } from '../../../common/actions/access/user.ts'
import { notyHelper } from '../../core/notices.ts'
import { resource } from '../../core/resource.ts'
import { Screen } from '../../core/screen.ts'
import { localDBService } from '../../core/localDBService.ts'
import { t } from '../../core/translations.ts'
import { tryCall } from '../../core/tryCall.ts'

const user = resource(ExtendedUser)

/** The steps that bind this phone to a user, by a one-time password that goes to his phone number. */
export abstract class DeviceActivation extends Screen {
  /** 1 asks for phone number and device name, 2 for the password. */
  currentTab = 1
  setDevice = { inputPhoneNumber: '', inputDeviceName: '' }
  otp = { inputOtp: '' }
  /** The last number typed was one. */
  isPhoneValid = true
  /** Serial that the phone will carry. */
  serial = ''
  abstract readonly simNotFound: boolean

  /** Runs once the phone is bound. */
  protected abstract finish(): Promise<void> | void

  /** Stores number and name and has a one-time password sent. */
  async saveUserPhoneNumber(): Promise<void> {
    const { inputPhoneNumber, inputDeviceName } = this.setDevice
    if (!inputDeviceName.trim()) return refuse(t('Device Name Cannot Be Blank!'))
    if (!inputPhoneNumber)
      return refuse(t(this.isPhoneValid ? 'Phone Number Cannot Be Blank!' : 'Phone number you entered is not valid'))
    notyHelper.close() // what was missing is there now
    await tryCall(async () => {
      demand(await user.setInAppPhoneNumber({ user_hphone: inputPhoneNumber, user_device_name: inputDeviceName }))
      const code = await user.getInAppOtp()
      demand(code)
      await localDBService.saveSerialNumber(this.serial)
      // The backup is a convenience: without it the binding goes on.
      await localDBService.setRealtimeStorage({ sn: this.serial }).catch(() => undefined)
      this.otp.inputOtp = ''
      this.currentTab = 2
      if (code.message) notyHelper.notify(t(code.message), 'warning', { modal: false })
    })
  }

  async validateOtp(): Promise<void> {
    const { inputOtp } = this.otp
    if (!inputOtp) return refuse(t('{{field}}: cannot be blank!', { field: t('OTP number') }))
    notyHelper.close()
    await tryCall(async () => {
      demand(await user.inAppValidateOtp({ inputOtp, user_device: this.serial }))
      await localDBService.removeSkipMobileClockin()
      await this.finish()
    })
  }

  /** Back to the first step, whose button sends a new password. */
  async resendOtp(): Promise<void> {
    await tryCall(async () => {
      const { user_hphone, user_device_name } = await user.getDevice()
      this.currentTab = 1
      this.setDevice = { inputPhoneNumber: user_hphone ?? '', inputDeviceName: user_device_name ?? '' }
    })
  }
}

/** Tells what is missing; the user can go on typing. */
const refuse = (text: string): void => notyHelper.notify(text, 'error', { modal: false })

/** A refusal that comes as a reply counts as a failure. */
function demand({ result, message }: { result: boolean; message?: string }): void {
  if (!result) throw new Error(message)
}
