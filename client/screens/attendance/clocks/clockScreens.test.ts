import dayjs from 'dayjs'
import encodeQR from 'qr'
import { afterEach, expect, it, vi } from 'vitest'
import { clockRoutes } from '../../../../common/actions/attendance/clocks/clockRoutes.ts'
import { type ClockTime, clockFrom } from '../../../../common/actions/attendance/clocks/timeSheet.ts'
import { encodeSegment, writeClockCode } from '../../../../common/rules/clockCodes.ts'
import { minuteAt } from '../../../../common/rules/wallClock.ts'
import { events } from '../../../core/events.ts'
import { failurePolicy } from '../../../core/failurePolicy.ts'
import { installPolicy } from '../../../core/http.ts'
import { notices } from '../../../core/notices.ts'
import { root } from '../../../core/root.ts'
import { localDBService } from '../../../core/localDBService.ts'
import { deviceShell } from '../../../device/deviceShell.ts'
import { cameraService } from '../../../device/cameraService.ts'
import { Face } from '../../../device/face/Face.ts'
import { rightTime } from '../../../device/rightTime.ts'
import { withRealService } from '../../../testing/withRealService.ts'
import ApprovalTaRequestEntryCtrl from '../../approval/ApprovalTaRequestEntryCtrl.ts'
import { dispatchService } from './dispatchService.ts'
import { checkBinding } from './checkBinding.ts'
import { clockRecord } from './clockRecord.ts'
import TimeAttendanceCtrl from './TimeAttendanceCtrl.ts'
import TimeAttendanceQRCtrl from './TimeAttendanceQRCtrl.ts'
import TimeAttendanceQRStationCtrl from './TimeAttendanceQRStationCtrl.ts'
import TimeAttendanceQRStationMobileCtrl from './TimeAttendanceQRStationMobileCtrl.ts'

vi.mock('idb-keyval', () => import('../../../testing/memoryKeyval.ts'))
vi.mock('../../../device/keepAwake.ts', () => ({ keepAwake: async () => undefined }))
vi.mock('../../../device/openCodeReader.ts', () => ({ openCodeReader: () => () => undefined }))
vi.mock('../../../device/face/Face.ts', () => ({ Face: vi.fn() }))
vi.mock('../../../device/Webcam.ts', () => ({
  Webcam: class {
    static findBackCamera = vi.fn()
    isOn = false
    start = vi.fn()
    stop = vi.fn()
  },
}))
const real = withRealService()
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllEnvs()
  vi.mocked(Face).mockClear()
  vi.useRealTimers()
})

const context = { path: '/HumanResource/Transaction/TimeAttendanceQR', params: {}, keys: [] }
const thaiName = 'บริษัท ทดสอบ จำกัด?'
const [time, company] = [encodeSegment('1.40.forged'), encodeSegment(thaiName)]
const refusedByService = 'QR Code not correct. Please try again'

it.each([
  [
    'a code of another company',
    ['1', time, encodeSegment('Other'), '', '0'],
    'Not Allowed To Clock In/Out At Different Company!',
  ],
  ['a code that has run out', ['1', time, company, '', '1000'], 'QR Code Expired. Please Rescan!'],
  ['a web address', ['https', '//example.org'], 'SCAN_QR_FAIL'],
  ['a forged code without expiry', ['1', time, company], refusedByService],
  ['the same in plain base64', ['1', time, Buffer.from(thaiName).toString('base64'), '7', '0'], refusedByService],
])('a phone says why it takes no clock from %s, and shows no code of its own', async (_, segments, told) => {
  await real.signIn('staff')
  root.compName = thaiName
  const screen = new TimeAttendanceQRCtrl(context)
  await screen.clockInOut(segments, { latitude: 0, longitude: 0 })
  expect([notices.current?.text, screen.fallbackCode, screen.clockResult]).toEqual([told, '', undefined])
})

it.each([
  ['the service is down', [503, {}], 'INTERNET_ERROR'],
  [
    'the answer is unreadable',
    { clocktimes: [{}] },
    'No data captured, please close your app and re-open to scan again.',
  ],
])('a phone shows its own code for the station when %s', async (_, answer, told) => {
  await real.signIn('staff')
  root.compName = thaiName
  real.intercept = () => answer
  const screen = new TimeAttendanceQRCtrl(context)
  await screen.clockInOut(['1', time, company], { latitude: 0, longitude: 0 })
  expect([notices.current?.text, screen.fallbackCode]).toEqual([told, expect.stringMatching(/^data:image/)])
})

it('a phone whose app was opened without a connection shows the code of the last week for the station', async () => {
  await real.signIn('staff')
  root.compName = thaiName
  await localDBService.saveSerialNumber('A1')
  vi.spyOn(deviceShell, 'isDeviceShellApp').mockReturnValue(true)
  vi.spyOn(deviceShell, 'readPosition').mockRejectedValue({ code: 2 })
  const scan = vi.spyOn(deviceShell, 'scanCode').mockResolvedValue(undefined)
  const device = { user_device: 'A1', comp_id: 1, clock_token: '1:mine', user_hphone: null, user_device_name: null }
  real.intercept = ({ path }, pass) => (path.endsWith('/GetUserDevice') ? device : pass())
  await new TimeAttendanceQRCtrl(context).open()

  real.intercept = () => undefined
  scan.mockResolvedValue(writeClockCode(['1', time, company]))
  const openAgain = async () => {
    const screen = new TimeAttendanceQRCtrl(context)
    await screen.open()
    return screen.fallbackCode
  }
  const text = writeClockCode(['1', time, encodeSegment('1:mine'), 0, 0])
  const picture = encodeURIComponent(encodeQR(text, 'svg', { ecc: 'high', border: 4 }))
  expect((await openAgain()) === `data:image/svg+xml,${picture}`).toBe(true)
  await localDBService.setUserDevice({ device, readAt: Date.now() - 8 * 86_400_000 })
  await expect(openAgain()).rejects.toMatchObject({ status: -1 })
})

it('a tablet opens its camera once for a double tap, and again for the next in line', async () => {
  const camera = vi.spyOn(cameraService, 'getPicture').mockResolvedValue({ success: false, err: 'cancelled' })
  const screen = new TimeAttendanceQRStationMobileCtrl(context)
  screen.empList = [{ emp_id: 2, emp_code: 'E002', emp_firstname: null, emp_lastname: null, emp_nicname: null }]
  await Promise.all([screen.takePhoto('E002'), screen.takePhoto('E002')])
  expect(camera).toHaveBeenCalledTimes(1)
  await screen.takePhoto('E002')
  expect(camera).toHaveBeenCalledTimes(2)
})

it('a tablet takes the code of a new employee whom HR has entered since it was started, and no unknown one', async () => {
  const camera = vi.spyOn(cameraService, 'getPicture').mockResolvedValue({ success: false, err: 'cancelled' })
  await real.signIn('hr')
  const screen = new TimeAttendanceQRStationMobileCtrl(context)
  await screen.takePhoto('N 071')
  expect([camera.mock.calls.length, notices.current?.text]).toEqual([0, 'Employee not found'])
  await (await real.test.signIn('hr')).put('/api/Employee', { emp_code: 'N071', emp_firstname: 'Siti' })
  await screen.takePhoto('N 071')
  expect(camera).toHaveBeenCalledTimes(1)
})

it('a tablet leaves the code alone that the next in line types while a phone’s clock is under way', async () => {
  await real.signIn('hr')
  const screen = new TimeAttendanceQRStationMobileCtrl(context)
  screen.geoEnabled = true
  screen.keypad.qrEmpCode = '9'
  const clock = () => screen.clockInOut(clockRecord({ clockfrom: clockFrom.phoneCode, userBearer: '1:x' }))
  real.intercept = () => [502, {}]
  await clock()
  expect(screen.keypad.qrEmpCode).toBe('')
  const clocking = clock()
  screen.keypad.qrEmpCode = '12'
  await clocking
  expect([notices.current?.text, screen.keypad.qrEmpCode]).toEqual(['Successfully record time', '12'])
})

it('a tablet without the service takes a phone’s code for some minutes only, as the service does', async () => {
  await real.signIn('hr')
  real.intercept = () => undefined
  const screen = new TimeAttendanceQRStationMobileCtrl(context)
  screen.geoEnabled = true
  const clockAfter = async (seconds: number) => {
    const datetime = `${Math.floor(rightTime.now() / 1000) - seconds}.40.mark`
    await screen.clockInOut(clockRecord({ clockfrom: clockFrom.phoneCode, userBearer: '1:x', datetime }))
    return [notices.current?.text, (await localDBService.getClockTimes())?.data.length]
  }
  expect(await clockAfter(310)).toEqual(['QR Code Expired. Please Rescan!', undefined])
  expect(await clockAfter(290)).toEqual(['Successfully record time', 1])
})

it('a phone that is a station for a minute sends what it kept as soon as the service answers, also the next time', async () => {
  await real.signIn('hr')
  const [employee] = (await (await real.test.signIn('hr')).get('/api/Employee/EmployeeList')).body.data
  const queue = async () => (await localDBService.getClockTimes())?.data.length
  const record = clockRecord({ clockfrom: clockFrom.photo, emp_code: employee.emp_code })
  const keyIn = async () => {
    const screen = new TimeAttendanceQRStationMobileCtrl(context)
    Object.assign(screen, { geoEnabled: true, empList: [employee] })
    real.intercept = () => undefined
    await screen.getQRImage()
    await screen.clockInOut(record, 'data:image/jpeg;base64,AAAA')
    expect(await queue()).toBe(1)
    return screen
  }
  for (const isLeft of [false, true]) {
    const station = await keyIn()
    real.intercept = undefined
    await (isLeft ? new TimeAttendanceQRStationMobileCtrl(context) : station).getQRImage()
    await expect.poll(queue).toBeUndefined()
  }
})

it.each([
  ['A1', '', true],
  ['A1', '2:x', true],
  ['A1', '1:x', false],
  ['B2', '', false],
])('a phone with serial %s and skip mark "%s" counts as bound: %s', async (serial, mark, isBound) => {
  await real.signIn('staff')
  real.intercept = () => ({ user_device: 'A1', comp_id: 1 })
  await localDBService.saveSerialNumber(serial)
  await localDBService.saveSkipMobileClockin(mark)
  expect(Boolean(await checkBinding(new TimeAttendanceQRCtrl(context)))).toBe(isBound)
  expect(notices.current === undefined).toBe(isBound)
  events.emit('routeChanged', '/')
  expect(notices.current).toBeUndefined()
})

it('a station queues no clock that was refused, and never shows success for one that it could not keep', async () => {
  await real.signIn('reader')
  const screen = new TimeAttendanceQRStationCtrl(context)
  await screen.open()
  expect([screen.state, notices.current?.text]).toEqual([
    'opening',
    'You do not have sufficient permission to view this page',
  ])
  screen.empList = [{ emp_id: 2, emp_code: 'E 002', emp_firstname: null, emp_lastname: null, emp_nicname: null }]
  const keyIn = async () => {
    screen.typed.emp_code = 'e002'
    await screen.onValidateEmpCode()
    return [screen.clocktimeMsg?.isGood, (await localDBService.getClockTimes())?.data.length]
  }
  real.intercept = () => [400, { error_description: 'The text can not be read.' }]
  expect(await keyIn()).toEqual([undefined, undefined])
  expect(notices.current?.text).toBe('The text can not be read.')
  // Whoever clocks is not to blame for a user who may open no station any more.
  real.intercept = undefined
  expect(await keyIn()).toEqual([true, 1])
  await screen.getQRImage()
  expect(screen.isSignedOut).toBe(true)
  real.intercept = () => [502, {}]
  expect(await keyIn()).toEqual([true, 2])
  vi.spyOn(localDBService, 'saveClockTime').mockRejectedValue(new Error('The disk is full.'))
  expect(await keyIn()).toEqual([false, 2])
})

it('keeps clocks while the station is signed out, names their employee, and sends them once it is in again', async () => {
  await real.signIn('hr')
  const screen = new TimeAttendanceQRStationCtrl(context)
  const [employee] = (await (await real.test.signIn('hr')).get('/api/Employee/EmployeeList')).body.data
  screen.empList = [employee]
  real.intercept = () => [401, {}]
  await screen.getQRImage()
  for (const emp_code of [employee.emp_code, 'NOBODY']) {
    screen.typed.emp_code = emp_code
    await screen.onValidateEmpCode()
  }
  const queue = async () => (await localDBService.getClockTimes<ClockTime>())?.data.map(({ data }) => data)
  expect([screen.isSignedOut, await queue()]).toMatchObject([
    true,
    [{ emp_id: employee.emp_id }, { emp_code: 'NOBODY' }],
  ])
  real.intercept = () => undefined
  await screen.getQRImage()
  expect(screen.isSignedOut).toBe(false)
  real.intercept = undefined
  await screen.getQRImage()
  await expect
    .poll(() => screen.unknownClocks)
    .toEqual([expect.stringMatching(/^NOBODY \(\d\d\/\d\d\/\d{4} \d\d:\d\d\)$/)])
  expect(await queue()).toMatchObject([{ emp_code: 'NOBODY' }])
  // Somebody presses it in passing and leaves.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  screen.clearUnknown()
  vi.advanceTimersByTime(30_000)
  vi.useRealTimers()
  expect(notices.current).toBeUndefined()
  expect(await queue()).toMatchObject([{ emp_code: 'NOBODY' }])
  screen.clearUnknown()
  notices.current!.buttons![0]!.press()
  await expect.poll(queue).toBeUndefined()
  // Also a long queue that was sent while nobody stood there must leave the station free.
  await screen.manualClearLogs()
  expect(notices.current).toMatchObject({ type: 'success', modal: false, timeout: 3000 })
  expect(notices.current?.buttons).toBeUndefined()
})

it('a browser that is a station for some minutes a day sends what it kept unasked, whatever the hour', async () => {
  await real.signIn('hr')
  const [employee] = (await (await real.test.signIn('hr')).get('/api/Employee/EmployeeList')).body.data
  const queue = async () => (await localDBService.getClockTimes())?.data.length
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  vi.spyOn(Date.prototype, 'getHours').mockReturnValue(9)
  vi.spyOn(TimeAttendanceQRStationCtrl.prototype, 'setFaceWebCam').mockResolvedValue()
  const open = async () => {
    const screen = new TimeAttendanceQRStationCtrl({ ...context, path: clockRoutes.station })
    await screen.open()
    return screen
  }
  for (const isLeft of [false, true]) {
    let station = await open()
    real.intercept = () => undefined
    station.typed.emp_code = employee.emp_code
    await station.onValidateEmpCode()
    real.intercept = undefined
    if (isLeft) {
      station.close()
      station = await open()
    }
    expect([station.isClockInLogs, await queue()]).toEqual([isLeft, 1])
    vi.advanceTimersByTime(60_000)
    await expect.poll(queue).toBeUndefined()
    station.close()
  }
})

it('tells each in a queue his own outcome, whichever answer comes first', async () => {
  await real.signIn('hr')
  const screen = new TimeAttendanceQRStationCtrl(context)
  screen.empList = [
    { emp_id: 22, emp_code: 'E022', emp_firstname: 'Hafiz', emp_lastname: '&#3585;', emp_nicname: null },
  ]
  let letFirstPass = () => {}
  real.intercept = (_, pass) => {
    real.intercept = undefined
    return new Promise((resolve) => (letFirstPass = () => resolve(pass())))
  }
  const keyIn = (emp_code: string) => {
    screen.typed.emp_code = emp_code
    return screen.onValidateEmpCode()
  }
  // A badge that is scanned while the keyboard is Thai: "e022".
  const first = keyIn('ำจ//')
  await keyIn('E0222')
  expect(screen.clocktimeMsg).toMatchObject({ text: 'Employee code not found', owner: 'E0222' })
  letFirstPass()
  await first
  expect(screen.clocktimeMsg).toMatchObject({ text: 'Successfully record time', owner: 'Hafiz ก' })
})

it('clocks a badge that is scanned while a phone’s code is being handled', async () => {
  await real.signIn('hr')
  const screen = new TimeAttendanceQRStationCtrl(context)
  const sent: unknown[] = []
  let answerPhone = () => {}
  real.intercept = ({ body }, pass) => {
    const { type } = JSON.parse(String(body))
    sent.push(type)
    return type === 'stationKeyIn' ? pass() : new Promise((resolve) => (answerPhone = () => resolve([502, {}])))
  }
  const phone = screen.onQrDecoded(writeClockCode(['1', time, encodeSegment('1:x')]))
  screen.typed.emp_code = 'E022'
  const badge = screen.onValidateEmpCode()
  await expect.poll(() => sent).toEqual(['stationQrcode'])
  expect(screen.typed.emp_code).toBe('')
  answerPhone()
  await Promise.all([phone, badge])
  expect(sent).toEqual(['stationQrcode', 'stationKeyIn'])
  expect(screen.clocktimeMsg).toMatchObject({ text: 'Successfully record time' })
})

it('goes by the right time on a device whose clock runs ten minutes ahead', async () => {
  await real.signIn('hr')
  root.compName = thaiName
  const now = Date.now() - 600_000
  real.intercept = () => new Response('{}', { status: 503, headers: { Date: new Date(now).toUTCString() } })
  const [station, phone] = [new TimeAttendanceQRStationCtrl(context), new TimeAttendanceQRCtrl(context)]
  await station.getQRImage()
  station.typed.emp_code = 'E022'
  await station.onValidateEmpCode()
  const [{ data }] = (await localDBService.getClockTimes<ClockTime>())!.data as [ClockTime]
  expect(Math.abs(Date.parse(`${data.datetime}Z`) - now)).toBeLessThan(10_000)
  await phone.clockInOut(['1', time, company, '', String(now + 40_000)], { latitude: 0, longitude: 0 })
  expect(phone.fallbackCode).not.toBe('')
  rightTime.learn(new Date().toUTCString())
})

it("abroad a phone tells its clock, and asks for a missed one, by the company's time and says so", async () => {
  vi.stubEnv('TZ', 'Asia/Bangkok')
  await real.signIn('staff')
  const clock = new TimeAttendanceCtrl({ ...context, path: clockRoutes.phone })
  const atHome = () => `${minuteAt('Asia/Kuala_Lumpur', Date.now()).slice(11)} (Malaysia Time)`
  const before = atHome()
  await clock.clockInOut('no picture', { latitude: 13, longitude: 100 })
  expect([before, atHome()]).toContain(notices.current?.large)

  const missed = new ApprovalTaRequestEntryCtrl({ ...context, path: '/Approval/Transaction/TimeAttendanceRequest' })
  await missed.open()
  expect(missed.tabDefs[0]!.colDefs.map(({ title }) => title)).toContain('Clock-In/Out Time (Malaysia Time)')
})

it('counts a connection that hangs as lost, and asks nobody about a photo that is lost after its clock', async () => {
  await real.signIn('staff')
  let patience = new AbortController()
  vi.spyOn(AbortSignal, 'timeout').mockImplementation(() => (patience = new AbortController()).signal)
  installPolicy(failurePolicy, () => Promise.resolve(false))
  const hang = () => {
    setTimeout(() => patience.abort())
    return new Promise<never>(() => undefined)
  }
  real.intercept = ({ path }, pass) => (path === '/api/FileUpload' ? hang() : pass())
  const screen = new TimeAttendanceCtrl({ ...context, path: clockRoutes.phone })
  const minute = () => dayjs().format('HH:mm')
  const before = minute()
  await screen.clockInOut('data:image/jpeg;base64,AAAA', { latitude: 3, longitude: 101 })
  expect(notices.current?.text).toBe('RecordtimeDone')
  expect([before, minute()]).toContain(notices.current?.large)

  real.intercept = hang
  void screen.clockInOut('', { latitude: 3, longitude: 101 }).catch(() => undefined)
  await expect.poll(() => notices.current?.text).toMatch('Do you want to retry?')

  real.intercept = undefined
  screen.close()
  await screen.clockInOut('no picture', { latitude: 3, longitude: 101 })
  expect(root.preventInjector).toBe(false)
  installPolicy(
    (failure) => Promise.reject(failure),
    () => Promise.resolve(false),
  )
})

it('a station starts its camera as soon as there is one, and again after it was unplugged', async () => {
  await real.signIn('hr')
  real.intercept = () => undefined
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  const screen = new TimeAttendanceQRStationCtrl({ ...context, path: clockRoutes.station })
  vi.spyOn(screen, 'setFaceWebCam').mockResolvedValue()
  const camera = screen.webcam as { isOn: boolean }
  const start = vi.spyOn(screen.webcam, 'start').mockRejectedValueOnce(new DOMException('', 'NotReadableError'))
  start.mockImplementation(async () => void (camera.isOn = true))
  screen.initiateQRScanner()
  await expect.poll(() => start.mock.calls.length).toBe(1)
  const startAgain = () => vi.waitFor(() => (vi.advanceTimersByTime(10_000), expect(camera.isOn).toBe(true)))
  await startAgain()
  camera.isOn = false
  await startAgain()
  expect(start).toHaveBeenCalledTimes(3)
  screen.close()
})

it("a station follows the company's two settings, resends only in its hours, and stops when it is left", async () => {
  const { database, companies } = real.test.service
  const { schema } = companies.list('DEMO').find(({ name }) => name === 'Kestrova Trading')!
  await database.script(`update ${schema}.qel_setting
    set qelt_action_value = case qelt_no when 28 then '1' else '45' end where qelt_no in (28, 29)`)
  await real.signIn('hr')
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  const screen = new TimeAttendanceQRStationCtrl({ ...context, path: clockRoutes.station })
  const renew = vi.spyOn(screen, 'getQRImage').mockResolvedValue()
  const resend = vi.spyOn(dispatchService, 'syncClocktimes').mockResolvedValue({ success: true, unknown: [] })
  await screen.open()
  const countsAt = [11, 12].map((hour) => {
    vi.spyOn(Date.prototype, 'getHours').mockReturnValue(hour)
    vi.advanceTimersByTime(1_800_000)
    return [renew.mock.calls.length, resend.mock.calls.length]
  })
  expect(countsAt).toEqual([
    [41, 1],
    [81, 1],
  ])
  expect(Face).not.toHaveBeenCalled()
  screen.close()
  expect(vi.getTimerCount()).toBe(0)
})
