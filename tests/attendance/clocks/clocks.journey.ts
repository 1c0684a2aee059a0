/*
 * Plays the attendance screens from end to end: desk stations, phones, a tablet and the correction
 * of time sheets. The browser's webcam reads a film file, so holdUp decides what a station sees,
 * while tellDevice does the same for simulated phones and tablets. Tests of lost connections or
 * sign-ins take clocks meanwhile, bring the connection or user back and then count rows in the
 * database, where one row for each clock shows that nothing was lost or stored twice. Tests that
 * count clocks hire their own employees, which keeps these counts apart.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import decodeQR from 'qr/decode.js'
import sharp from 'sharp'
import { afterAll, beforeEach, expect, inject, test, vi } from 'vitest'
import { waitUntilKept } from '../../../bench/phone.ts'
import { wallAt } from '../../../common/rules/wallClock.ts'
import { callAs } from '../../callAs.ts'
import { choose } from '../../choose.ts'
import { findBarriers } from '../../findBarriers.ts'
import { openApp, takePhone } from '../../installedApp.ts'
import { open, signIn, submitSignIn, useBrowser } from '../../openBrowser.ts'
import { clocksOf, cutService, hire, hireWithPhone, inCompany, simulateDevice, tellDevice } from './clockPeople.ts'

/**
 * The browser gets the film's path when it starts, so folder and name must be settled before
 * useBrowser. Later on just the content of the file changes.
 */
const folder = await mkdtemp(join(inject('dataDir'), 'film-'))
const film = join(folder, 'camera.mjpeg')
// These Chromium flags simulate the cameras, grant permission without a question and take the
// pictures from the film.
useBrowser([
  '--use-fake-device-for-media-stream',
  '--use-fake-ui-for-media-stream',
  `--use-file-for-fake-video-capture=${film}`,
])
afterAll(() => rm(folder, { recursive: true }))

const screens = '/HumanResource/Transaction'
const station = `${screens}/TimeAttendanceQRStation`

/**
 * extract comes before resize, so its numbers refer to the original photo. The cut of 799 by 736
 * becomes 640 wide and about 590 high.
 */
const face = await sharp(createRequire(import.meta.url).resolve('@vladmandic/face-api/demo/sample3.jpg'))
  .extract({ left: 694, top: 26, width: 799, height: 736 })
  .resize(640)
  .toBuffer()

/** What webcams see that are opened from now on. */
async function holdUp(picture: Buffer) {
  // contain keeps the whole picture and fills the rest with grey: the face of 640 by 590 shrinks
  // to about 521 by 480. Cropping instead could cut the edge off a QR code.
  const frame = await sharp(picture).resize(640, 480, { fit: 'contain', background: '#889' }).jpeg().toBuffer()
  await writeFile(film, Buffer.concat([frame, frame]))
}
// A test may hold up a code and fail before it has put the face back.
beforeEach(() => holdUp(face))

/** The code that a page shows, as it stands on the screen. */
async function photographCode(page: Page): Promise<Buffer> {
  const code = page.getByRole('img', { name: 'QR Code' })
  // A screenshot taken before the picture is decoded could show an empty place.
  await code.evaluate((picture: HTMLImageElement) => picture.decode())
  return code.screenshot()
}

/** The text of the code that a page shows. */
async function readCode(page: Page): Promise<string> {
  const picture = sharp(await photographCode(page))
  // The decoder gets raw pixels of four bytes each, so an alpha channel is added where the
  // screenshot has none.
  const { data, info } = await picture.ensureAlpha().raw().toBuffer({ resolveWithObject: true })
  return decodeQR({ data, width: info.width, height: info.height }, { timeLimit: 5000 })
}

async function keyIn(page: Page, code: string, answer: string) {
  await page.getByRole('textbox', { name: 'Employee Code' }).click()
  // The line break presses Enter, which sends the code.
  await page.keyboard.type(`${code}\n`)
  await page.getByText(answer).waitFor()
}

/** Notes every camera that the page opens; answers how many of them are still on. */
async function watchCameras(page: Page): Promise<() => Promise<number>> {
  // Has to run before the screen opens its cameras, as earlier ones are not counted, and a reload
  // would drop the replaced function. The list lives in the page, and the handle lets later calls
  // read it.
  const opened = await page.evaluateHandle(() => {
    const tracks: MediaStreamTrack[] = []
    // getUserMedia throws when it is called apart from its object, hence the bind.
    const ask = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices)
    navigator.mediaDevices.getUserMedia = async (wanted) => {
      const stream = await ask(wanted)
      tracks.push(...stream.getTracks())
      return stream
    }
    return tracks
  })
  // A stopped track changes to 'ended' and so drops out of the count.
  return () => opened.evaluate((tracks) => tracks.filter(({ readyState }) => readyState === 'live').length)
}

/** Notes what the page does every half hour; answers the way to let it happen now. */
async function holdHalfHours(page: Page): Promise<() => Promise<void>> {
  const due = await page.evaluateHandle(() => {
    const [works, repeat] = [[] as (() => void)[], window.setInterval]
    const noting = (work: () => void, time: number) => {
      // 1,800,000 ms are 30 minutes. The interval is started all the same; its work is noted in
      // addition.
      if (time === 1_800_000) works.push(work)
      return repeat(work, time)
    }
    Object.assign(window, { setInterval: noting })
    return works
  })
  // Runs the noted work at once but does not wait for what it starts, so a caller has to poll for
  // the result.
  return () => due.evaluate((works) => works.forEach((work) => work()))
}

test('a station takes a typed code with a snapshot, names an unknown one, and releases its cameras', async () => {
  const employee = await hire('KEY 1')
  const { page, faults } = await signIn('hr')
  const countCameras = await watchCameras(page)
  await open(page, station)
  await page.getByText('*Online').waitFor()
  await expect.poll(countCameras).toBe(2)
  expect(await findBarriers(page)).toEqual([])
  // KEY is the beginning of a real code and must not match, while key1 finds KEY 1: case and
  // spaces make no difference.
  await keyIn(page, 'KEY', 'Employee code not found')
  await keyIn(page, 'key1', 'Successfully record time')
  // The array must match in length too, so this is one clock. expect.any(String) fails on null and
  // thereby demands the snapshot.
  await expect.poll(() => clocksOf(employee)).toMatchObject([{ clock_type: 4, clock_pict: expect.any(String) }])

  await open(page, `${screens}/FaceRegistration`)
  await choose(page, 'Employee', 'KEY 1')
  // One live camera in place of the station's two: those have been released, and this screen has
  // opened its own.
  await expect.poll(countCameras).toBe(1)
  // A readyState of 4 means that the video has enough data to play. A photo taken earlier could be
  // empty.
  await page.waitForFunction(() => document.querySelector('video')?.readyState === 4)
  await page.getByRole('button', { name: 'Take Photo' }).click()
  await page.getByRole('alertdialog', { name: 'Face Registration Successful.' }).getByText('OK').click()
  await choose(page, 'Employee', 'KEY 1')
  await page.getByRole('img', { name: 'Registered face' }).waitFor()
  // With a face on record the photo button is locked until Re-register frees it.
  expect(await page.getByRole('button', { name: 'Take Photo' }).isEnabled()).toBe(false)
  await page.getByRole('button', { name: 'Re-register' }).click()
  expect(await page.getByRole('button', { name: 'Take Photo' }).isEnabled()).toBe(true)

  await open(page, `${screens}/TimeAttendance`)
  await page.getByText('This device not activate yet').waitFor()
  await expect.poll(countCameras).toBe(0)
  expect(faults).toEqual([])
})

test('a station without the service keeps clocks over a reload and sends them once it is back', async () => {
  const [first, second] = [await hire('OFF1'), await hire('OFF2')]
  const { page, faults } = await signIn('hr')
  // The wait is set up before the page opens, since the answer could come first. The station needs
  // this list before the service is cut: offline it still has to tell known codes from unknown
  // ones.
  const pulled = page.waitForResponse('**/EmployeeList')
  await open(page, station)
  await pulled
  await page.getByText('*Online').waitFor()
  const restore = await cutService(page)
  await keyIn(page, 'OFF1', 'Successfully record time')
  // cutService stops calls to the service but not the application's own files. The reload
  // therefore works, and the first clock has to outlive the page.
  await page.reload()
  await page.getByText('*Offline').waitFor()
  // Whoever comes next needs no click.
  await page.getByRole('textbox', { name: 'Employee Code' }).and(page.locator(':focus')).waitFor()
  // The station reports the code as unknown but keeps its clock all the same, which is why there
  // is something to delete at the end.
  await keyIn(page, 'OFF', 'Employee code not found')
  await keyIn(page, 'OFF2', 'Successfully record time')

  await restore()
  await page.getByRole('button', { name: 'RELOAD' }).click()
  await page.getByText('*Online').waitFor()
  // The service stores them, and its answer is lost.
  await page.route('**/TimeSheet/Create', (route) => route.fetch().then(() => route.abort()), { times: 1 })
  // It has taken the place of "RELOAD", where a second click would be taken for a slip.
  await page.getByRole('button', { name: 'CLEAR LOGS' }).press('Enter')
  // Just the first answer is lost. The station takes the sending for failed and sends the same
  // clocks again, yet each employee must end up with one row.
  await page.getByText('Cannot connect database').click()
  await page.getByRole('button', { name: 'CLEAR LOGS' }).click()
  // The mistyped code is nobody's: its clock stays until somebody deletes it.
  const left = page.getByText(/^Nobody was found for these clocks.*: OFF \(/)
  await left.waitFor()
  await page.getByRole('button', { name: 'DELETE' }).click()
  await page.getByRole('alertdialog', { name: 'Delete these clocks?' }).getByText('Yes').click()
  await left.waitFor({ state: 'detached' })
  expect([await clocksOf(first), await clocksOf(second)]).toMatchObject([[{ clock_type: 4 }], [{ clock_type: 4 }]])
  expect(faults).toEqual([])
})

test('a station stays its company’s, whoever signs in and out beside it, and keeps its clocks when its user is out', async () => {
  const employee = await hire('OWN1')
  // The porter gets hr's stored password and roles, so his own password can be changed below
  // without touching hr. One statement does both, because the roles need the number that the first
  // insert returns.
  await inCompany(`with added as (
      insert into own.usermst (user_login, user_login_name, user_email, user_password, user_active)
      select 'porter', 'porter', 'porter@kestrova.example', user_password, 1 from own.usermst where user_login = 'hr'
      returning user_no)
    insert into own.roleusermap (role_no, user_no) select role_no, added.user_no from added, own.roleusermap
      join own.usermst using (user_no) where user_login = 'hr'`)
  const { page, context, faults } = await signIn('porter')
  await open(page, station)
  await page.getByText('*Online').waitFor()
  // A second tab of the same browser context, so both share cookies and storage.
  const other = await context.newPage()
  const logOut = async () => {
    await other.getByRole('button', { name: 'Shortcuts' }).click()
    await other.getByRole('button', { name: 'Log Out' }).click()
  }
  // He opens the same station a second time, for a colleague, and leaves that one.
  await other.goto(page.url())
  await other.getByText('*Online').waitFor()
  await open(other, '/')
  await other.getByText('Main Menus').waitFor()
  await logOut()
  // The tab now belongs to another user and another company, while the station in the first tab
  // must go on clocking for Kestrova Trading.
  await submitSignIn(other, 'admin', 'Kestrova Retail')
  await other.getByText('Main Menus').waitFor()
  await keyIn(page, 'OWN1', 'Clocker OWN1 Lee')
  await page.reload()
  await page.getByRole('banner').getByText('Kestrova Trading').waitFor()
  await page.getByText('*Online').waitFor()
  expect(await clocksOf(employee)).toHaveLength(1)

  const porter = await callAs('porter')
  const [newPass, curPass] = ['gaharu-lane', 'kestrova-demo']
  const profile = (await porter.get('/api/MyProfile')).body
  // The new password ends the station's sign-in, which shows at the next RELOAD.
  await porter.put('/api/MyProfile', { ...profile, user_password: { curPass, newPass, confirmPass: newPass } })
  await page.getByRole('button', { name: 'RELOAD' }).click()
  await page.getByText('*Signed out').waitFor()
  await keyIn(page, 'OWN1', 'Successfully record time')
  // Still one row: the second clock was accepted but is kept on the computer.
  expect(await clocksOf(employee)).toHaveLength(1)

  // The company's next station user sends them as soon as he signs in on this computer.
  await logOut()
  await submitSignIn(other, 'hr')
  await other.getByText('Main Menus').waitFor()
  await expect.poll(() => clocksOf(employee), { timeout: 10_000 }).toHaveLength(2)
  expect(faults).toEqual([])
})

test('a station’s computer that is given away tells of the clocks that it keeps, and signs out for good', async () => {
  const employee = await hire('OLD1')
  const { page, context, faults } = await signIn('hr')
  const window = await context.newPage()
  const pulled = window.waitForResponse('**/EmployeeList')
  // Replaces what follows the #, so the second window opens the same application at the station.
  await window.goto(page.url().replace(/#.*/, `#${station}`))
  await pulled
  await window.getByText('*Online').waitFor()
  // The block covers the whole browser context, so the station's window is cut off as well.
  const restore = await cutService(page)
  await keyIn(window, 'OLD1', 'Successfully record time')
  await window.close()
  await page.getByRole('button', { name: 'Shortcuts' }).click()
  await page.getByRole('button', { name: 'Log Out' }).click()
  // The window that took the clock is closed, so this number comes from what the browser has
  // stored.
  const kept = page.getByText('Clocks that only this device holds: 1.')
  await kept.waitFor()

  await restore()
  await submitSignIn(page, 'hr')
  // No station is open any more. Signing in is enough to send the clock, so nothing is kept when
  // the company is cleaned up.
  await expect.poll(() => clocksOf(employee)).toHaveLength(1)
  await page.getByRole('button', { name: 'Shortcuts' }).click()
  await page.getByRole('button', { name: 'Log Out' }).click()
  // Its station would start again for whoever opens its address.
  await page.getByRole('button', { name: 'Clean up company selection' }).click()
  await page.getByRole('button', { name: 'Yes' }).click()
  // count() does not wait and would also find 0 on a page that is still changing, so this text has
  // to appear first.
  await page.getByText("This device doesn't know your company yet.").waitFor()
  expect(await kept.count()).toBe(0)
  await open(page, station)
  await page.getByRole('button', { name: 'SIGN IN' }).waitFor()
  expect(faults).toEqual([])
})

test('an installed desktop station starts without a connection, keeps clocks and sends them later', async () => {
  const employee = await hire('WIN1')
  const desktop = await takePhone()
  const window = { viewport: { width: 1440, height: 900 }, hasTouch: false, isMobile: false }
  const { page } = await openApp(desktop, '/Login/DEMO', window)
  await submitSignIn(page, 'hr')
  await page.getByText('Main Menus').waitFor()
  const pulled = page.waitForResponse('**/EmployeeList')
  await open(page, station)
  await pulled
  await page.getByText('*Online').waitFor()
  await waitUntilKept(page)
  // With the HTTP cache empty, the start without a connection has to rest on what the application
  // itself has stored.
  await (await page.context().newCDPSession(page)).send('Network.clearBrowserCache')

  // Chromium leaves loopback addresses out of a proxy by default. '<-loopback>' takes this
  // exception back, so calls to a local service have to go through the proxy too.
  const cutOff = { offline: true, proxy: { server: 'http://127.0.0.1:1', bypass: '<-loopback>' } }
  const offline = await openApp(desktop, '/', { ...window, ...cutOff })
  await offline.page.getByText('Main Menus').waitFor()
  await open(offline.page, station)
  await offline.page.getByText('*Offline').waitFor()
  await keyIn(offline.page, 'WIN1', 'Successfully record time')

  // A third start of the same desktop, now with a connection. CLEAR LOGS sends the kept clock
  // before it clears, and the one row in the database shows that it arrived.
  const back = await openApp(desktop, station, window)
  await back.page.getByRole('button', { name: 'CLEAR LOGS' }).click()
  await back.page.getByText('Save offline data and, Clear logs.').waitFor()
  expect(await clocksOf(employee)).toMatchObject([{ clock_type: 4 }])
  expect([...offline.faults, ...back.faults]).toEqual([])
})

test('a new employee registers his face on his phone and clocks with position and photo', async () => {
  const { page, faults, employee } = await hireWithPhone('PHO1')
  await open(page, `${screens}/TimeAttendance`)
  await page.getByText("You haven't register your face.").waitFor()
  // PROCESS registers the face and then goes straight on to record a clock, so two dialogs follow
  // one press.
  await page.getByRole('button', { name: 'PROCESS' }).click()
  await page.getByRole('alertdialog', { name: 'Face Registration Successful.' }).getByText('OK').click()
  // It stands where "OK" was pressed, so a click in the same second would be taken for a second one.
  await page.getByRole('alertdialog', { name: 'Record time - done' }).getByText('Close').press('Enter')
  expect(await findBarriers(page)).toEqual([])

  // Without a photo there must be no clock: the list below still holds the first one alone.
  await tellDevice(page, { failures: { 'Camera.takePhoto': 'User cancelled photos app' } })
  await page.getByRole('button', { name: 'Clock in or out' }).click()
  await page.getByText('Clock in/out failed. You must take your photo!').waitFor()
  expect(await clocksOf(employee)).toMatchObject([
    { clock_type: 2, clock_location: '3.14120, 101.68650', clock_pict: expect.any(String) },
  ])
  expect(faults).toEqual([])
})

test('a phone scans the station; offline it shows a code that the station films', async () => {
  const [phone, desk] = [await hireWithPhone('PHO2'), await signIn('hr')]
  // A shift that starts now keeps both clocks on one sheet, also when midnight falls between them.
  const { date: ws_date, time } = wallAt('Asia/Kuala_Lumpur', Date.now())
  // The times are compared as text. At 09:40 the shift runs to 13:00; '14:20' is not below '12',
  // so that shift ends at 01:00 on the next day. Even at 11:59 or 23:59 an hour and a minute are
  // left.
  const [ws_normal_start1, ws_normal_end1] = [time.slice(0, 5), time < '12' ? '13:00' : '01:00']
  const shift = { ws_employee: phone.employee, ws_date, ws_normal_start1, ws_normal_end1 }
  expect((await (await callAs('hr')).put('/api/WorkSchedule/', shift)).status).toBe(200)
  await open(phone.page, `${screens}/TimeAttendanceQR`)
  // The simulated phone has not been told a code yet, so its scan ends without one.
  await phone.page.getByText('Scanning cancelled').click()
  // Reloads the station, reads the code from its screen and tells the phone that this is what it
  // sees. Used once without the service and once with it.
  const scanStation = async () => {
    await desk.page.reload()
    await tellDevice(phone.page, { code: await readCode(desk.page) })
    await phone.page.getByRole('button', { name: 'CLOCK-IN/OUT' }).click()
  }
  await open(desk.page, station)
  // The app is opened only after the connection has gone.
  const restore = await cutService(phone.page)
  await phone.page.reload()
  await phone.page.getByText('Scanning cancelled').click()
  await scanStation()
  await phone.page.getByText('The internet is not working.').click()
  // Offline the phone shows a code of its own, and its picture becomes the film for the station's
  // webcam.
  await holdUp(await photographCode(phone.page))
  // RELOAD makes the station open its camera anew on the changed film. If ten seconds bring no
  // clock, the whole step is repeated, for up to a minute.
  const filmPhone = async () => {
    await desk.page.getByRole('button', { name: 'RELOAD' }).click()
    await desk.page.getByText('Successfully record time').waitFor({ timeout: 10_000 })
  }
  // A camera that is opened while it still closes shows the old film.
  await vi.waitFor(filmPhone, { timeout: 60_000 })

  // scanStation reloads the station, which would otherwise film the phone's old code again.
  await holdUp(face)
  await restore()
  await scanStation()
  await phone.page.getByText('Successfull Clock-in/out').click()
  await phone.page.getByText('Clock History').click()
  await phone.page
    .getByRole('listitem')
    .getByText(/^\d\d:\d\d [AP]M\.$/)
    .waitFor()
  // In order of time: type 5 is the station's film of the phone, type 3 the phone's scan of the
  // station.
  expect(await clocksOf(phone.employee)).toMatchObject([{ clock_type: 5 }, { clock_type: 3 }])
  expect([...phone.faults, ...desk.faults]).toEqual([])
})

test('a tablet clocks by keypad and photo, queues with the photo, and registers a face', async () => {
  const [online, offline] = [await hire('T71'), await hire('T82')]
  const { page, faults } = await signIn('hr')
  await page.setViewportSize({ width: 1024, height: 768 })
  // This reloads the page, so it comes before holdHalfHours, whose replaced setInterval would be
  // lost.
  await simulateDevice(page)
  const passHalfAnHour = await holdHalfHours(page)
  await tellDevice(page, { picture: `data:image/jpeg;base64,${face.toString('base64')}` })
  // Changing the hash keeps the document, and with it the replaced setInterval and the picture
  // given to the device.
  await page.evaluate((path) => void (location.hash = path), station)
  await page.getByRole('img', { name: 'QR Code' }).waitFor()
  expect(await page.evaluate(() => (window as any).simulatedDevice)).toMatchObject({
    orientation: 'landscape-primary',
    isKeptAwake: true,
  })
  // Keys are given by name: 'ABC T 123 7 1' goes to the letters, types T, goes back to the digits
  // and types 7 and 1, which makes T71. exact keeps 1 from matching the key 123.
  const tap = async (keys: string) => {
    for (const name of [...keys.split(' '), 'Clock in or out'])
      await page.getByRole('button', { name, exact: true }).click()
  }
  await tap('ABC T 123 7 1')
  await page.getByText('Successfully record time').click()
  // The picture follows the clock in a step of its own, so the row is read after this message.
  await page.getByText('Upload picture successful').waitFor()
  expect(await clocksOf(online)).toMatchObject([{ clock_type: 2, clock_pict: expect.any(String) }])

  const restore = await cutService(page)
  // T8 is nobody's code. It stays on the keypad after OK, so a single 2 completes it to T82.
  await tap('ABC T 123 8')
  await page.getByRole('alertdialog', { name: 'Employee not found' }).getByText('OK').click()
  await tap('2')
  await page.getByText('Successfully record time').click()
  await restore()
  // Comes after restore, because the queued clock could not be sent before.
  await passHalfAnHour()
  await expect.poll(() => clocksOf(offline)).toMatchObject([{ clock_pict: expect.any(String) }])

  await page.evaluate((path) => void (location.hash = path), `${screens}/FaceRegistration`)
  await choose(page, 'Employee', 'T71')
  await page.getByRole('button', { name: 'Take a photo' }).click()
  await page.getByText('Face Registration Successful.').waitFor()
  expect(faults).toEqual([])
})

test('HR in New York corrects a night shift from its clocks', async () => {
  const [employee, hr] = [await hire('NIGHT1'), await callAs('hr')]
  const night = { ws_normal_start1: '22:00', ws_normal_end1: '06:00', ws_rest_start: '02:00', ws_rest_end: '02:30' }
  await hr.put('/api/WorkSchedule/', { ws_employee: employee, ws_date: '2025-01-14', ws_day_type1: 93, ...night })
  // 21:55, 06:04 and 07:30 at the company.
  const clocktimes = ['13:55:20', '22:04:10', '23:30:00'].map((time) => ({
    data: {
      emp_code: 'NIGHT1',
      datetime: `2025-01-14 ${time}`,
      photo_content: `data:image/jpeg;base64,${face.toString('base64')}`,
    },
  }))
  // Sent in UTC. With eight hours added, 22:04:10 on the 14th becomes 06:04 on the 15th, the end
  // of the night shift.
  await hr.put('/api/TimeSheet/Create', { clocktimes, type: 'qelkeyin' })

  // In January this browser's zone is 13 hours behind the company's, so times worked out from it
  // would not match those below.
  const { page, faults } = await signIn('hr', 'desktop', 'Kestrova Trading', 'America/New_York')
  await open(page, `${screens}/TimeAttendanceAdjustment`)
  await page.getByRole('button', { name: 'Search Options' }).click()
  await choose(page, 'Employee', 'NIGHT1')
  await page.getByRole('textbox', { name: 'Date From' }).fill('14/01/2025')
  await page.getByRole('button', { name: 'SEARCH', exact: true }).click()
  await page
    .getByRole('row', { name: /14\/01\/2025 14\/01\/2025 21:55/ })
    .getByRole('button', { name: 'Edit' })
    .click()

  const card = page.getByRole('dialog', { name: 'Time Attendance Adjustment' })
  await card.getByRole('button', { name: '06:04' }).click()
  await card.getByRole('img', { name: '06:04' }).waitFor()
  await card.getByRole('button', { name: 'Recorded clocks: Clock-Out' }).click()
  await page.getByRole('menuitem', { name: '21:55' }).click()
  // 21:00 is earlier than the clock-in at 21:55, and the card takes it for the 15th. That makes 23
  // hours and 5 minutes, hence the question.
  await card.getByRole('textbox', { name: 'Clock-Out' }).fill('21:00')
  await card.getByRole('button', { name: 'SUBMIT' }).click()
  await page.getByText('Unusual times: 15/01/2025 21:00. Is this right?').waitFor()
  await page.getByRole('button', { name: 'No', exact: true }).click()
  await card.getByRole('button', { name: 'Recorded clocks: Clock-Out' }).click()
  await page.getByRole('menuitem', { name: '06:04' }).click()
  // 07:45 is the 7.75 hours of the row below. Its raw 8.15 hours are the 8 hours and 9 minutes
  // from 21:55 to 06:04.
  expect(await card.getByRole('textbox', { name: 'Total Time' }).inputValue()).toBe('07:45')
  expect(await findBarriers(page)).toEqual([])
  await card.getByRole('button', { name: 'SUBMIT' }).click()
  await page.getByRole('cell', { name: '15/01/2025 06:04' }).waitFor()
  // The clock-in was not corrected, so nobody may be noted as having changed it. The clock-out
  // keeps its 10 seconds because it was picked from the recorded clocks; a typed 06:04 has none.
  expect(await inCompany('select * from own.thp_timesheet where time_empid = $1', [employee])).toMatchObject([
    {
      time_checkin_last_mod_by: null,
      time_checkout: new Date('2025-01-14T22:04:10Z'),
      time_rawtime: '8.15',
      time_roundedtime: '7.75',
    },
  ])
  expect(faults).toEqual([])
})

test('who may only read a time sheet is offered no correction', async () => {
  const { page, faults } = await signIn('reader')
  await open(page, `${screens}/TimeAttendanceAdjustment`)
  await page.getByRole('button', { name: 'Edit' }).first().click()
  const card = page.getByRole('dialog', { name: 'Time Attendance Adjustment' })
  // count() below does not wait, so SUBMIT could be absent simply because the card is not filled
  // yet.
  await card.getByRole('textbox', { name: 'Clock-In' }).first().waitFor()
  // An attribute without a value reads as '' and a missing one as null, so the comparison is with
  // null.
  expect(await card.getByRole('textbox', { name: 'Clock-In' }).first().getAttribute('readonly')).not.toBe(null)
  expect(await card.getByRole('button', { name: 'SUBMIT' }).count()).toBe(0)
  expect(faults).toEqual([])
})
