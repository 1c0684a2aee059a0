/*
 * Takes an employee's clock by scanning the code that a station shows. Opening the screen checks
 * the phone's binding, keeps its token and starts a scan; a scan finds the position, reads the
 * code and passes its segments on to be checked and sent. If sending fails for another reason than
 * a refusal, the phone shows a code of its own for the station to read. That code needs the token,
 * so the binding has to be checked before the first scan.
 */
import encodeQR from 'qr'
import { clockFrom } from '../../../../common/actions/attendance/clocks/timeSheet.ts'
import { decodeSegment, encodeSegment, readClockCode, writeClockCode } from '../../../../common/rules/clockCodes.ts'
import { fetchCompanyName } from '../../../core/fetchCompanyName.ts'
import { HttpFailure } from '../../../core/http.ts'
import { type NoticeType, notyHelper } from '../../../core/notices.ts'
import { openScreen } from '../../../core/openScreen.ts'
import { root } from '../../../core/root.ts'
import { redirect } from '../../../core/router.ts'
import { Screen } from '../../../core/screen.ts'
import { t } from '../../../core/translations.ts'
import { whileLoading } from '../../../core/whileLoading.ts'
import { companyTime } from '../../../device/companyTime.ts'
import { deviceShell } from '../../../device/deviceShell.ts'
import { adviceOf, geoLocationService } from '../../../device/geoLocationService.ts'
import { rightTime } from '../../../device/rightTime.ts'
import { nameZone } from '../../../forms/nameZone.ts'
import { checkBinding } from './checkBinding.ts'
import { clockRecord, instantOf, type Position } from './clockRecord.ts'
import { isForbidden, isRefusal, sendClock } from './sendClock.ts'

const unreadable = 'No data captured, please close your app and re-open to scan again.'

/** Clocks the signed-in employee at the station whose code he scans. */
export default class TimeAttendanceQRCtrl extends Screen {
  /** Time of the clock just made, and those of his day's other clocks. */
  clockResult: { lastClock: string; clockHistory: string[] } | undefined = undefined
  /** Picture of the code that a station reads when this phone can't reach the service. */
  fallbackCode = ''
  showScanButton = false
  /** How to allow a blocked position; the clock counts without one. */
  positionAdvice = ''
  #clockToken = ''

  override async open(): Promise<void> {
    // Without a connection the phone still scans the station and shows its own code.
    const silent = { preventInjector: true, runsOffline: true } as const
    // A screen that was closed meanwhile must not redirect, as the user is already elsewhere.
    if (!(await openScreen(this, { part: 'TimeAttendance', denied: 'page', blocks: true, ...silent })))
      return this.closed ? undefined : redirect('/HumanResource/Transaction')
    const device = await whileLoading(() => checkBinding(this))
    if (!device) return
    this.#clockToken = device.clock_token
    await this.scanQR()
  }

  async scanQR(): Promise<void> {
    notyHelper.notify(t('GET_LOCATION'), 'alert', { timeout: 2000 })
    // Results of an earlier scan go first, so that an old time or code can't be taken for the new
    // one.
    Object.assign(this, { clockResult: undefined, fallbackCode: '', showScanButton: false })
    try {
      const found = await whileLoading(() => geoLocationService.getCurrentPosition(5000))
      // The screen may have been left while the position was sought; the scanner should not open
      // then.
      if (this.closed) return
      const { latitude, longitude } = found
      this.positionAdvice = adviceOf(found)
      notyHelper.close()
      const text = await deviceShell.scanCode({ prompt: t('Place a barcode inside the scan area') })
      if (text === undefined) return notyHelper.notify(t('SCAN_CANCEL'), 'warning')
      // A text that `readClockCode` doesn't recognise is split at its colons instead, and the
      // checks in `clockInOut` decide whether it will do.
      await whileLoading(() => this.clockInOut(readClockCode(text) ?? text.split(':'), { latitude, longitude }))
    } catch (failure) {
      notyHelper.displayError(failure, t)
    } finally {
      // This also runs after a cancelled scan or a failure, so within the app the user can scan
      // again.
      this.showScanButton = deviceShell.isDeviceShellApp()
    }
  }

  /** Checks the segments of a station's code and sends its clock. */
  async clockInOut(segments: readonly string[], position: Position): Promise<void> {
    // The order of the segments is fixed. Station and expiry may be missing; the time and the
    // company have to decode to something.
    const [location_id = '', time = '', company, station, expiry] = segments
    const [datetime, companyName] = [decodeSegment(time), decodeSegment(company)]
    if (!datetime || !companyName || segments.length > 5) return refuse('SCAN_QR_FAIL')
    // The company may have been renamed since this phone last heard of it.
    if (companyName !== root.compName && companyName !== (await fetchCompanyName()))
      return refuse('Not Allowed To Clock In/Out At Different Company!')
    // A missing expiry gives NaN and an empty one 0, and neither is above 0, so such a code
    // doesn't run out.
    if (Number(expiry) > 0 && rightTime.now() > Number(expiry)) return refuse('QR Code Expired. Please Rescan!')

    const mac_address = (await deviceShell.getDeviceId().catch(() => '')).slice(0, 19)
    // The clock's time is the one in the station's code, not the phone's. An empty station becomes
    // null.
    const known = { ...position, datetime, location_id, mac_address, qr_station_id: station || null }
    try {
      const { result, msg } = await sendClock(
        clockRecord({ ...known, clockfrom: clockFrom.stationCode, photo: '' }),
        'mobileQR',
      )
      if (!result) return refuse(msg, 'warning')
      if (result.data.empExist !== 1) return refuse("This user doesn't map with employee")
      // The first clock of the answer is taken as the one just made, the others as the day's
      // history. Without any, the last one is an empty text.
      const [last, ...clockHistory] = (result.rawTimeSheetsData ?? []).map((clock) =>
        companyTime.show(instantOf(clock)).format('hh:mm A.'),
      )
      this.clockResult = { lastClock: last ? nameZone(last) : '', clockHistory }
      notyHelper.notify(t('SCAN_SUCCESS'), 'success')
    } catch (failure) {
      // A refusal is an answer, so showing a code for another try would be wrong. It is thrown on
      // to `scanQR`, which displays it.
      if (isRefusal(failure) || isForbidden(failure)) throw failure
      // Five decimals keep the code short: 13.7563309 becomes 13.75633.
      const place = [position.latitude, position.longitude].map((degrees) => Number(degrees.toFixed(5)))
      // The time goes in as it was scanned, still encoded, whereas the token is encoded here.
      const text = writeClockCode([location_id, time, encodeSegment(this.#clockToken), ...place])
      // The SVG has to be escaped, since a character such as # would end the data of the URL
      // early.
      this.fallbackCode = `data:image/svg+xml,${encodeURIComponent(encodeQR(text, 'svg', { ecc: 'high', border: 4 }))}`
      notyHelper.notify(t(failure instanceof HttpFailure ? 'INTERNET_ERROR' : unreadable), 'warning', {
        layout: 'topCenter',
      })
    }
  }
}

/**
 * Being a const below the class, this exists only once the module has run, which is early enough
 * for methods that are called later.
 */
const refuse = (text: string, type: NoticeType = 'error') => notyHelper.notify(t(text), type, { timeout: 5000 })
