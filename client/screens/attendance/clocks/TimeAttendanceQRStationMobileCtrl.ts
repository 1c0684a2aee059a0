import {
  type ClockRecord,
  type ClockResult,
  clockFrom,
} from '../../../../common/actions/attendance/clocks/timeSheet.ts'
import { lastInstant, plainCode, readClockCode } from '../../../../common/rules/clockCodes.ts'
import { type NoticeOptions, notices, notyHelper } from '../../../core/notices.ts'
import { t } from '../../../core/translations.ts'
import { whileLoading } from '../../../core/whileLoading.ts'
import { deviceShell } from '../../../device/deviceShell.ts'
import { rightTime } from '../../../device/rightTime.ts'
import { Face } from '../../../device/face/Face.ts'
import { attachPhoto, uploadPhoto } from './clockPictures.ts'
import { clockRecord, readPhoneCode, utcNow } from './clockRecord.ts'
import { isRefusal, patience, sendClock } from './sendClock.ts'
import { type Outcome, recorded, StationScreen } from './StationScreen.ts'
import { takePhoto } from './takePhoto.ts'
import { timeAttendanceQRService } from './timeAttendanceQRService.ts'

const notFound = 'Employee not found'
/** Milliseconds that the face tracking may hold up a clock. */
const trackingLimit = 5000

/** The station on a tablet: its code beside a keypad, a photo with each key-in, and a scanner for phones' codes. */
export default class TimeAttendanceQRStationMobileCtrl extends StationScreen {
  readonly keypad: Record<string, unknown> = { qrEmpCode: '' }
  /** Also from the last time: a phone that several share is a station for a minute only, and never for half an hour. */
  protected override mayOwe = true
  readonly #face = new Face('facePhoto', 300)
  /** A key-in is under way; a second tap on its button must not open the camera again. */
  #isKeyingIn = false

  override async open(): Promise<void> {
    if (!(await this.openStation())) return
    this.#face.tracker.prepare()
    await whileLoading(() => this.run())
  }

  override close(): void {
    super.close()
    this.#face.stopTracking()
    this.#face.tracker.release()
  }

  async getQRImage(): Promise<void> {
    const { qrImage, isSignedOut = false } = await timeAttendanceQRService.getQRImage()
    this.qrCodeImg = qrImage ?? ''
    this.noteSignIn(isSignedOut, Boolean(qrImage))
  }

  /** Clocks the typed code with a photo. */
  async takePhoto(emp_code: string): Promise<void> {
    if (this.#isKeyingIn) return
    if (!plainCode(emp_code)) return warn('Employee code cannot be blank')
    this.#isKeyingIn = true
    await shown(async () => {
      // Whoever is new clocks as soon as HR has entered him.
      if (!this.#isKnown(emp_code)) await whileLoading(() => this.pullEmployees(patience))
      if (!this.#isKnown(emp_code)) return warn(notFound)
      const photo = await takePhoto('FRONT')
      if (!photo) return warn('Clock in/out failed. You must take your photo!')
      notyHelper.notify(t('Processing..., Please wait a minute.'), 'alert', { timeout: false })
      await whileLoading(async () => {
        const isFaceMatch = await this.#matchFace(photo)
        const mac_address = await deviceShell.getDeviceId().catch(() => '')
        const known = { ...this.position, emp_code, mac_address, isFaceMatch }
        await this.clockInOut(clockRecord({ ...known, clockfrom: clockFrom.photo }), photo)
      })
    })
    this.#isKeyingIn = false
  }

  /** Whether the list has a code of which this may be a part. */
  #isKnown(code: string): boolean {
    const wanted = plainCode(code)
    const isPart = this.empList.some(({ emp_code }) => plainCode(emp_code).includes(wanted))
    return isPart || this.searchEmpCodeInArray(code) >= 0
  }

  /** Clocks the user whose phone is held up to the scanner. */
  async openQrScan(): Promise<void> {
    await shown(async () => {
      const text = await deviceShell.scanCode({ direction: 'FRONT', canSwitch: true })
      if (text === undefined) return
      const record = readPhoneCode(readClockCode(text) ?? [])
      if (record) await this.clockInOut(record)
      else warn('QR Code not correct. Please try again')
    })
  }

  /** Sends a key-in with its photo, or a phone's code; what doesn't get through is queued. */
  async clockInOut(record: ClockRecord, photo = ''): Promise<void> {
    if (!this.geoEnabled) return warn('Geolocation feature must be turned-on before clock-in and clock-out.')
    const madeAt = utcNow()
    const typed = this.keypad.qrEmpCode
    try {
      const { result, msg } = await sendClock(
        { ...record, photo_content: '' },
        photo ? 'stationKeyIn' : 'stationQrcode',
      )
      if (!result) return warn(msg)
      if (result.data.empExist !== 1) return warn("This user doesn't map with employee.")
      const told = this.#tell({ ...recorded, owner: this.ownerOf(record, result) }, typed)
      if (photo) void shown(() => this.#sendPhoto(result, photo, told))
    } catch (failure) {
      if (isRefusal(failure)) throw failure
      // The service would refuse it too: it may be a picture of a code that a colleague has sent.
      if (record.userBearer && isSpent(record)) return warn('QR Code Expired. Please Rescan!')
      const outcome = await this.queue({ ...record, photo_content: photo }, madeAt, notFound)
      this.mayOwe = true
      void this.#tell(outcome, typed)
    }
  }

  /**
   * Ends when the notice of a success has closed. It leaves the keypad free for the next in line, who may have begun
   * to type since `typed` stood there: half a code may be another's.
   */
  #tell({ text, isGood, owner: large }: Outcome, typed: unknown): Promise<void> {
    if (!isGood) return Promise.resolve(warn(text))
    if (this.keypad.qrEmpCode === typed) this.keypad.qrEmpCode = ''
    const options: NoticeOptions = { modal: false, layout: 'topLeft', large }
    return new Promise((done) => notyHelper.notify(t(text), 'success', { ...options, done }))
  }

  async #sendPhoto(result: ClockResult, photo: string, told: Promise<void>) {
    await attachPhoto(result, await uploadPhoto(photo, { routePath: this.context.path }))
    await told
    // The next in line may be reading a notice of his own by now.
    if (!notices.current && !this.closed) notyHelper.notify(t('Upload picture successful'), 'success', { modal: false })
  }

  /** Ends once, whether a face is found or not. */
  async #matchFace(photo: string): Promise<boolean> {
    const face = this.#face
    await face.setFaceImage(photo)
    const judged = new Promise((done) => face.element.addEventListener('Face.trackConverged', done, { once: true }))
    const limit = setTimeout(() => face.stopTracking(), trackingLimit)
    face.startTracking()
    await judged
    clearTimeout(limit)
    return face.isFaceMatchSamples()
  }
}

/** Whether a phone's code has run out. Its time begins with the second in which the station made it, and its life. */
function isSpent({ datetime }: ClockRecord): boolean {
  const [at = Number.NaN, life = 0] = String(datetime).split('.').map(Number)
  return rightTime.now() > lastInstant(at, life, true)
}

function warn(text: string) {
  const options: NoticeOptions = { layout: 'topCenter', buttons: [{ text: t('OK'), press: () => undefined }] }
  notyHelper.notify(t(text), 'warning', options)
}

/** Runs a piece of work whose failure is shown. */
const shown = (work: () => Promise<void>) => work().catch((failure: unknown) => notyHelper.displayError(failure, t))
