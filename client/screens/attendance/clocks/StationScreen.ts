import { clockRoutes } from '../../../../common/actions/attendance/clocks/clockRoutes.ts'
import { ExtendedEmployee, type StationEmployee } from '../../../../common/actions/attendance/clocks/employee.ts'
import type { ClockRecord, ClockResult, ClockTime } from '../../../../common/actions/attendance/clocks/timeSheet.ts'
import { plainCode, readingsOf, renewalSeconds } from '../../../../common/rules/clockCodes.ts'
import { notices, notyHelper } from '../../../core/notices.ts'
import { type OpenedScreen, openScreen, refuse } from '../../../core/openScreen.ts'
import { entityResource, resource } from '../../../core/resource.ts'
import { Screen } from '../../../core/screen.ts'
import { localDBService } from '../../../core/localDBService.ts'
import { t } from '../../../core/translations.ts'
import { deviceShell } from '../../../device/deviceShell.ts'
import { adviceOf, geoLocationService } from '../../../device/geoLocationService.ts'
import { titlesOf } from '../../../forms/employeeTitles.ts'
import { type Position, showKept, utcNow } from './clockRecord.ts'
import { dispatchService } from './dispatchService.ts'

/** What a station tells an employee. */
export interface Outcome {
  /** Translation key. */
  text: string
  /** His clock counts. */
  isGood: boolean
  /** His name, or the code that he typed: the next in line must not take this for his own outcome. */
  owner?: string
}

export const recorded = { text: 'Successfully record time', isGood: true } satisfies Outcome

interface EmployeeCache {
  pullDate: string
  employees: StationEmployee[]
}

const resendEvery = 1_800_000
/** A question keeps out all badges, so one that somebody has left without an answer closes by itself. */
const answerWithin = 30_000

/** What the desktop and the tablet station share: the code that is renewed, the employee list and the queue. */
export abstract class StationScreen extends Screen {
  static refs = ['empList', 'unknown']
  /** The station's code as a data URL. */
  qrCodeImg = ''
  /** Its sign-in is over: clocks are kept until the company's next station user sends them. */
  isSignedOut = false
  /** Queued clocks whose employee nobody has found. */
  unknown: readonly ClockTime[] = []
  /** For judging codes while the service can't be asked. */
  empList: readonly StationEmployee[] = []
  position: Position = { latitude: 0, longitude: 0 }
  /** How to allow a blocked position; clocks count without one. */
  positionAdvice = ''
  /** The attempt to read the position has ended, whatever came of it. */
  geoEnabled = false
  readonly #timers: ReturnType<typeof setInterval>[] = []
  /** The service has given the employee list since the station started. */
  #isListed = false
  /** Clocks may wait on the device that are to be sent as soon as the service answers. */
  protected mayOwe = false

  /** Fetches a fresh code. */
  abstract getQRImage(): Promise<void>

  /** Whether the resend that falls due now is made. */
  protected isResendTime(): boolean {
    return true
  }

  override close(): void {
    super.close()
    for (const timer of this.#timers) clearInterval(timer)
    void deviceShell.keepAwake(false)
  }

  protected async openStation(): Promise<OpenedScreen | undefined> {
    const options = { part: 'TimeAttendance', right: clockRoutes.station, denied: 'page' } as const
    const opened = await openScreen(this, { ...options, preventInjector: true, runsOffline: true })
    if (opened?.permission !== '1') return opened
    // Whoever may only read gets no code and clocks nobody: to him the station would look as if it were offline.
    refuse(this.context.path, options)
    return undefined
  }

  /** Starts all that runs by itself; also without the service, so that the station recovers when that is back. */
  protected async run(): Promise<void> {
    void deviceShell.keepAwake(true)
    this.every(resendEvery, () => this.isResendTime() && this.resend().catch(() => undefined))
    this.every(resendEvery, () => this.pullEmployees())
    const renewing = this.readSetting(29).then((setting) => {
      const refreshInterval = renewalSeconds(setting)
      this.every(refreshInterval * 1000, () => this.getQRImage())
      // After a start without the service the list is not to wait for half an hour.
      this.every(refreshInterval * 1000, () => this.#isListed || this.pullEmployees())
    })
    await Promise.all([this.getQRImage(), renewing, this.#locate(), this.pullEmployees()])
  }

  /** Shows whether the station is signed in. What was kept for want of it is sent once somebody has signed in again. */
  protected noteSignIn(isSignedOut: boolean, isOnline: boolean): void {
    this.isSignedOut = isSignedOut
    const isDue = isOnline && this.mayOwe
    this.mayOwe = isSignedOut || (this.mayOwe && !isOnline)
    if (isDue) void this.resend().catch(() => (this.mayOwe = true))
  }

  /** Sends the queue; false when some of it had no answer. */
  protected async resend(): Promise<boolean> {
    const { success, unknown } = await dispatchService.syncClocktimes()
    this.unknown = unknown
    return success
  }

  /** The clocks that nobody was found for, each by its code and time. */
  get unknownClocks(): string[] {
    return this.unknown.map(({ data: { emp_code, datetime } }) => {
      const at = showKept(datetime)
      return `${emp_code || t('QR Code')} (${at.isValid() ? at.format('DD/MM/YYYY HH:mm') : '?'})`
    })
  }

  /** Drops the clocks that nobody was found for, once somebody has said that he wants it. */
  clearUnknown(): void {
    const clear = () =>
      dispatchService.clear(this.unknown).then(
        () => (this.unknown = []),
        (failure: unknown) => notyHelper.displayError(failure, t),
      )
    const buttons = [
      { text: t('Yes'), danger: true, press: () => void clear() },
      { text: t('No'), isHarmless: true, press: () => undefined },
    ]
    notyHelper.notify(t('Delete these clocks? They will count for nobody.'), 'warning', { timeout: false, buttons })
    const asked = notices.current
    setTimeout(() => notices.current === asked && notyHelper.close(), answerWithin)
  }

  /** Repeats a piece of work while the screen is open. */
  protected every(milliseconds: number, work: () => unknown): void {
    if (!this.closed) this.#timers.push(setInterval(work, milliseconds))
  }

  /** The value of a company setting as a whole number; NaN when it can't be read. */
  protected async readSetting(qelt_no: number): Promise<number> {
    const settings = entityResource<{ qelt_action_value: string }>('QelSetting', ['qelt_no'])
    const row = await settings.getRow({ qelt_no }).catch(() => undefined)
    return Number.parseInt(row?.qelt_action_value ?? '', 10)
  }

  /** The place of a code among the employees, whatever its blanks, case and keyboard; -1 when nobody has it. */
  searchEmpCodeInArray(code: string): number {
    const placeOf = (read: string) => this.empList.findIndex(({ emp_code }) => plainCode(emp_code) === read)
    return (
      readingsOf(code)
        .map(placeOf)
        .find((place) => place >= 0) ?? -1
    )
  }

  /** Whose a clock is, as far as the station knows. */
  protected ownerOf({ emp_code }: ClockRecord, result?: ClockResult): string {
    const clocked = result?.rawTimeSheetsData?.[0]?.clock_empid
    // Somebody whom the list doesn't have yet may have the code of another one in it.
    const employee = clocked
      ? this.empList.find(({ emp_id }) => emp_id === clocked)
      : this.empList[this.searchEmpCodeInArray(String(emp_code))]
    return employee ? titlesOf(this.empList)(employee) : String(emp_code || '')
  }

  /** Keeps a clock on the device. An unknown code is kept too, since the list may be old. */
  protected async queue(record: ClockRecord, datetime: string, unknown: string): Promise<Outcome> {
    const owner = this.ownerOf(record)
    // Whom the station names now keeps this clock, also if he has another code by the time it is sent.
    const emp_id = record.userBearer
      ? undefined
      : this.empList[this.searchEmpCodeInArray(String(record.emp_code))]?.emp_id
    try {
      await localDBService.saveClockTime([{ data: { ...record, ...(emp_id && { emp_id }), datetime } }])
    } catch {
      return { text: 'The clock could not be saved. Please tell HR.', isGood: false, owner }
    }
    const isKnown = record.userBearer || this.searchEmpCodeInArray(String(record.emp_code)) >= 0
    return { ...(isKnown ? recorded : { text: unknown, isGood: false }), owner }
  }

  async #locate() {
    const found = await geoLocationService.getCurrentPosition(5000).catch(() => undefined)
    if (found) {
      this.position = { latitude: found.latitude, longitude: found.longitude }
      this.positionAdvice = adviceOf(found)
    }
    this.geoEnabled = true
  }

  /** Brings the employee list up to date, if the service answers within `patience` milliseconds. */
  protected async pullEmployees(patience?: number): Promise<void> {
    this.empList = (await localDBService.getEmployeeList<EmployeeCache>().catch(() => null))?.employees ?? this.empList
    try {
      this.empList = (await resource(ExtendedEmployee, patience).getEmployeeList()).data
      this.#isListed = true
      await localDBService.saveEmployeeList({ pullDate: utcNow(), employees: this.empList })
    } catch {
      // The list that the device kept serves on.
    }
  }
}
