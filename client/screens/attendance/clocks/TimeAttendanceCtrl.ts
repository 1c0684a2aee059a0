import { MyProfile, type Profile } from '../../../../common/actions/access/myProfile.ts'
import { type ClockResult, clockFrom } from '../../../../common/actions/attendance/clocks/timeSheet.ts'
import { notyHelper } from '../../../core/notices.ts'
import { openScreen, refuse } from '../../../core/openScreen.ts'
import { resource } from '../../../core/resource.ts'
import { root } from '../../../core/root.ts'
import { reload } from '../../../core/router.ts'
import { Screen } from '../../../core/screen.ts'
import { t } from '../../../core/translations.ts'
import { whileLoading } from '../../../core/whileLoading.ts'
import { companyTime } from '../../../device/companyTime.ts'
import { deviceShell } from '../../../device/deviceShell.ts'
import { adviceOf, geoLocationService } from '../../../device/geoLocationService.ts'
import { nameZone } from '../../../forms/nameZone.ts'
import { checkBinding } from './checkBinding.ts'
import { attachPhoto, registerFace, uploadPhoto } from './clockPictures.ts'
import { clockRecord, instantOf, type Position } from './clockRecord.ts'
import { sendClock } from './sendClock.ts'
import { takePhoto } from './takePhoto.ts'
import { tellUntilPressed } from './tellUntilPressed.ts'

/** Clocks the signed-in employee wherever he is, with his phone's position and a photo. */
export default class TimeAttendanceCtrl extends Screen {
  /** Known once the phone has turned out to be his. */
  user: Profile | undefined = undefined
  /** Percent of the clock under way; 0 hides the bar. */
  progress = 0
  /** Translation key of the step under way. */
  displayProgress = 'Processing'
  isBusy = false

  /** False while his employee has no registered face. */
  get registed(): boolean {
    return !this.user || Boolean(this.user.emp_picture1)
  }

  override async open(): Promise<void> {
    const options = { part: 'TimeAttendance', denied: 'page', blocks: true } as const
    const opened = await openScreen(this, options)
    if (!opened) return
    // Whoever may only read clocks nobody, himself neither.
    if (opened.permission === '1') return refuse(this.context.path, options)
    await this.takePhoto()
  }

  /** One clock from the position to the photo's upload. */
  async takePhoto(): Promise<void> {
    await this.#run(async () => {
      this.user ??= await whileLoading(async () => (await checkBinding(this)) && resource(MyProfile).get())
      if (!this.user || !this.registed || this.closed) return
      const position = await this.#locate()
      if (!position) return
      this.#show(60, 'Processing...')
      const photo = await takePhoto('FRONT')
      if (photo) await whileLoading(() => this.clockInOut(photo, position))
      else tellUntilPressed('Clock in/out failed. You must take your photo!', 'warning')
    })
  }

  async clockInOut(photo: string, position: Position): Promise<void> {
    notyHelper.notify(t('Uploading..., Please wait a minute.'), 'alert', { timeout: false })
    const data = clockRecord({
      ...position,
      clockfrom: clockFrom.photo,
      datetime: new Date().toISOString(),
      photo_content: '',
      mac_address: await deviceShell.getDeviceId().catch(() => ''),
    })
    const { result, msg } = await sendClock(data, 'mobileTA')
    if (!result) return tellUntilPressed(msg, 'warning')
    if (result.data.empExist !== 1) return tellUntilPressed("This user doesn't map with employee.", 'warning')
    await this.#sendPhoto(result, photo).catch(() => undefined)
    // Without a connection he may have tried again for a while: only the time of the answer counts.
    const [clock] = result.rawTimeSheetsData ?? []
    const time = clock && nameZone(companyTime.show(instantOf(clock)).format('HH:mm'))
    tellUntilPressed('RecordtimeDone', 'success', undefined, 'Close', time)
  }

  async faceRegistration(): Promise<void> {
    if (!deviceShell.isDeviceShellApp()) return notyHelper.notify(t('Only platform mobile.'), 'warning')
    const employee = this.user?.user_emp_id
    if (!employee) return notyHelper.notify(t("User's emp_id not found"), 'error')
    await this.#run(async () => {
      const photo = await takePhoto('FRONT')
      if (!photo) return
      await whileLoading(() => registerFace(employee, photo))
      tellUntilPressed('FaceRegistrationDone', 'success', reload)
    })
  }

  async #locate(): Promise<Position | undefined> {
    notyHelper.notify(t('Checking location device open..., please wait a minute.'), 'alert', { timeout: false })
    const found = await whileLoading(() => geoLocationService.getCurrentPosition(5000))
    notyHelper.close()
    if (this.closed) return undefined
    if (found.success) return { latitude: found.latitude, longitude: found.longitude }
    // Trying again helps nobody whose position is blocked.
    if (adviceOf(found)) tellUntilPressed(adviceOf(found), 'warning')
    else notyHelper.notify(t('Unable to locate current location, Please try again'), 'warn', { timeout: 1500 })
    return undefined
  }

  /** The clock stands with or without its picture, so nobody is asked about one that doesn't get through. */
  async #sendPhoto(result: ClockResult, photo: string) {
    this.#show(80, 'PhotoUploading')
    // The next screen has a policy of its own.
    if (!this.closed) root.preventInjector = true
    try {
      const path = await uploadPhoto(photo, { routePath: this.context.path })
      this.progress = 90
      await attachPhoto(result, path)
    } finally {
      if (!this.closed) root.preventInjector = false
    }
  }

  #show(progress: number, step: string) {
    this.progress = progress
    this.displayProgress = step
  }

  /** One thing at a time; whatever way it ends, the camera button is ready again. */
  async #run(work: () => Promise<void>) {
    if (this.isBusy) return
    this.isBusy = true
    try {
      await work()
    } catch (failure) {
      notyHelper.displayError(failure, t)
    } finally {
      this.isBusy = false
      this.progress = 0
    }
  }
}
