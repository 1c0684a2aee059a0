import { clockRoutes } from '../../../../common/actions/attendance/clocks/clockRoutes.ts'
import {
  type ClockRecord,
  type ClockRequestType,
  type ClockResult,
  clockFrom,
} from '../../../../common/actions/attendance/clocks/timeSheet.ts'
import { readClockCode } from '../../../../common/rules/clockCodes.ts'
import { notyHelper } from '../../../core/notices.ts'
import { root } from '../../../core/root.ts'
import { replace } from '../../../core/router.ts'
import { localDBService } from '../../../core/localDBService.ts'
import { t } from '../../../core/translations.ts'
import { deviceShell } from '../../../device/deviceShell.ts'
import { Face } from '../../../device/face/Face.ts'
import { openCodeReader } from '../../../device/openCodeReader.ts'
import { resizePicture } from '../../../device/resizePicture.ts'
import { explainRefusal, Refusal } from '../../../device/Refusal.ts'
import { Webcam } from '../../../device/Webcam.ts'
import { attachPhoto, uploadPhoto } from './clockPictures.ts'
import { clockRecord, readPhoneCode, utcNow } from './clockRecord.ts'
import { isRefusal, sendClock } from './sendClock.ts'
import { type Outcome, recorded, StationScreen } from './StationScreen.ts'
import { timeAttendanceQRService } from './timeAttendanceQRService.ts'

const notFound = 'Employee code not found'
const notConnected = 'Cannot connect database, please check Internet connecting.'
/** Milliseconds after which a camera that is missing is looked for again. */
const cameraEvery = 10_000
/** Local hours in which the queue is sent. */
const resendHours = [11, 15, 21, 23]

/** The clock at an entrance: shows the station's code, reads phones' codes by webcam, and takes typed codes. */
export default class TimeAttendanceQRStationCtrl extends StationScreen {
  readonly webcam = new Webcam()
  readonly typed = { emp_code: '' }
  state: 'opening' | 'running' | 'unsupported' = 'opening'
  /** The last request for a code brought one; unknown before the first answer. */
  connectionStatus: boolean | undefined = undefined
  /** What is shown across the camera's picture; each has its own number. */
  clocktimeMsg: (Outcome & { id: number }) | undefined = undefined
  /** A phone's code is being handled. */
  inProgress = false
  /** The station started with queued clocks. */
  isClockInLogs = false
  /** How to allow a blocked camera. */
  cameraAdvice = ''
  #face: Face | undefined
  #isOpeningCamera = false
  /** Ends with the phone's code that is being handled. */
  #phoneClock = Promise.resolve()
  #messages = 0
  /** A phone that is still held up isn't read again before this instant, by a count that nobody can set back. */
  #readsFrom = 0

  override async open(): Promise<void> {
    const opened = await this.openStation()
    if (!opened) return
    if (deviceShell.isDeviceShellApp()) return replace(clockRoutes.tablet)
    if (!this.initiateQRScanner()) return
    await Promise.all([this.run(), opened.isOffline || this.#lookAtQueue()])
    // Nobody need press the button: a browser that is a station for some minutes a day is none in the hours of the resend.
    this.mayOwe ||= opened.isOffline || this.isClockInLogs
  }

  /** Starts the cameras and the reading of phones' codes; false in a browser that can't read any. */
  initiateQRScanner(): boolean {
    const read = openCodeReader()
    this.state = read ? 'running' : 'unsupported'
    if (!read) return false
    this.every(1500, () => this.captureToCanvas(read))
    this.every(cameraEvery, () => this.#openCameras())
    void this.#openCameras()
    return true
  }

  /**
   * Starts the cameras unless they run. One may wake up later than its computer, or be plugged in anew, and nobody would
   * notice that clocks have no photo any more. Without a camera typed codes work all the same.
   */
  async #openCameras() {
    if (this.webcam.isOn || this.#isOpeningCamera || this.cameraAdvice) return
    this.#isOpeningCamera = true
    await this.detectQRWebCam()
      .then(() => this.setFaceWebCam())
      .catch(explainRefusal('camera'))
      .catch((failure: unknown) => {
        if (failure instanceof Refusal) this.cameraAdvice = failure.message
      })
    this.#isOpeningCamera = false
  }

  /** Starts the camera that looks away from the screen, else any. */
  async detectQRWebCam(): Promise<void> {
    await this.webcam.start(await Webcam.findBackCamera())
  }

  /** Opens the face camera, unless the company has switched it off. */
  async setFaceWebCam(): Promise<void> {
    const ignoreWebcam = (await this.readSetting(28)) === 1
    if (ignoreWebcam || this.closed) return
    this.#face?.stopFaceCam()
    this.#face = new Face('faceCamera', 640)
    await this.#face.setFaceCam()
    this.#face.vdo?.pause()
  }

  /** Looks for a code in the camera's picture of this moment. */
  captureToCanvas(read: NonNullable<ReturnType<typeof openCodeReader>>): void {
    if (!this.webcam.isReady || this.inProgress || performance.now() < this.#readsFrom) return
    const text = read(this.webcam.video)
    if (text) void this.onQrDecoded(text)
  }

  /** The camera's picture of this moment as a data URL; nothing without one. */
  async makeSnapshot(): Promise<string | undefined> {
    return this.webcam.isReady ? resizePicture(this.webcam.video).catch(() => undefined) : undefined
  }

  override close(): void {
    super.close()
    this.webcam.stop()
    this.#face?.stopFaceCam()
  }

  async getQRImage(): Promise<void> {
    const { qrImage, isSignedOut = false } = await timeAttendanceQRService.getQRImage(root.compName)
    this.connectionStatus = Boolean(qrImage)
    this.noteSignIn(isSignedOut, this.connectionStatus)
    if (qrImage) this.qrCodeImg = qrImage
  }

  /** Clocks the typed code. The box is free at once for the next in line. */
  async onValidateEmpCode(): Promise<void> {
    const { emp_code } = this.typed
    if (!emp_code?.trim()) return
    this.typed.emp_code = ''
    this.clocktimeMsg = undefined
    const madeAt = utcNow()
    const known = { ...this.position, emp_code, location_id: 0, isFaceMatch: false }
    const record = clockRecord({ ...known, clockfrom: clockFrom.keyIn, photo: '' })
    try {
      if ((await this.clockInOut(record, 'stationKeyIn')).isFiled) return
    } catch (failure) {
      if (isRefusal(failure)) return notyHelper.displayError(failure, t)
    }
    const outcome = await this.queue(record, madeAt, notFound)
    this.mayOwe = true
    this.#tell(outcome, 5000)
  }

  /** Clocks the user whose phone shows this text. */
  async onQrDecoded(text: string): Promise<void> {
    const record = readPhoneCode(readClockCode(text) ?? [])
    if (record) {
      this.inProgress = true
      this.#phoneClock = this.#sendPhoneCode({ ...record, ...this.position, photo: '' })
      await this.#phoneClock
      this.inProgress = false
    } else
      notyHelper.notify(t('QR Code not correct. Please try again'), 'warning', { modal: false, layout: 'topCenter' })
    this.#readsFrom = performance.now() + 3000
  }

  /** Sends a clock and shows how it was filed; a key-in gets its snapshot. `msg` tells why it was not filed. */
  async clockInOut(record: ClockRecord, type: ClockRequestType): Promise<{ isFiled: boolean; msg: string }> {
    const snapshot = type === 'stationKeyIn' ? this.makeSnapshot() : undefined
    // A badge that is scanned meanwhile has its turn next: whoever hears the beep walks on.
    if (type === 'stationKeyIn') await this.#phoneClock
    const { result, msg } = await sendClock(record, type)
    if (result) {
      const outcome = result.data.empExist === 1 ? recorded : { text: notFound, isGood: false }
      this.#tell({ ...outcome, owner: this.ownerOf(record, result) })
      void snapshot?.then((photo) => this.#uploadSnapshot(result, photo)).catch(() => undefined)
    }
    return { isFiled: Boolean(result), msg }
  }

  async manualClearLogs(): Promise<void> {
    if (!(await this.resend().catch(() => false))) return notyHelper.notify(t(notConnected), 'warning')
    this.isClockInLogs = false
    // The page names those that are left.
    if (this.unknown.length) return
    // It asks for no answer: after a power cut nobody is there to give one, and it would keep out all badges.
    notyHelper.notify(t('Save offline data and, Clear logs.'), 'success', { modal: false })
  }

  protected override isResendTime(): boolean {
    return resendHours.includes(new Date().getHours())
  }

  async #sendPhoneCode(record: ClockRecord) {
    try {
      const { isFiled, msg } = await this.clockInOut(record, 'stationQrcode')
      if (!isFiled) this.#tell({ text: msg, isGood: false })
    } catch (failure) {
      if (isRefusal(failure)) notyHelper.displayError(failure, t)
      else this.#tell({ text: notConnected, isGood: false })
    }
  }

  #tell(outcome: Outcome, milliseconds = outcome.isGood ? 2000 : 3500) {
    const id = ++this.#messages
    this.clocktimeMsg = { ...outcome, id }
    setTimeout(() => id === this.#messages && (this.clocktimeMsg = undefined), milliseconds)
  }

  async #uploadSnapshot(result: ClockResult, snapshot: string | undefined) {
    const { time_id, clock_no, photo_column_saved: column } = result.data
    if (!snapshot || !time_id || !clock_no || !column) return
    const path = await uploadPhoto(snapshot, {
      filename: `thp_timesheet_${column}_${time_id}.jpg`,
      targetRow: JSON.stringify({ time_id }),
      targetTable: 'TimeSheet',
      targetFieldName: column,
      routePath: this.context.path,
    })
    await attachPhoto(result, path)
  }

  async #lookAtQueue() {
    const count = (await localDBService.getClockTimes().catch(() => undefined))?.data.length ?? 0
    this.isClockInLogs = count > 0 && count <= 1000
    // So many have waited long enough.
    if (count > 1000) await this.manualClearLogs()
  }
}
