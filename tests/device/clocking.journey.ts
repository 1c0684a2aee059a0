/*
 * Clocks employees in with a camera that plays a given picture, once on a bound phone and once at
 * a shared tablet station. Both tests reopen the app on the same device with fewer permissions;
 * the tablet is also offline by then, so everything it needs must have been kept during the first
 * visit.
 */
import { createRequire } from 'node:module'
import sharp from 'sharp'
import { expect, test } from 'vitest'
import { waitUntilKept } from '../../bench/phone.ts'
import { callAs } from '../callAs.ts'
import { openApp, signInOnPhone, takePhone } from '../installedApp.ts'
import { open } from '../openBrowser.ts'

const screens = '/HumanResource/Transaction'

/**
 * The demo picture is cut to 799 by 736 pixels, beginning 694 from the left and 26 from the top,
 * and then serves as the film of both cameras.
 */
const face = await sharp(createRequire(import.meta.url).resolve('@vladmandic/face-api/demo/sample3.jpg'))
  .extract({ left: 694, top: 26, width: 799, height: 736 })
  .toBuffer()

test('an employee binds the installed app and clocks in with photo and position, unless that is blocked', async () => {
  const phone = await takePhone()
  await phone.film(face)
  const { page, faults } = await openApp(phone, '/Login/DEMO')
  await signInOnPhone(page, 'staff', '+60123456026')
  const sent: string[] = []
  // Listening starts before the page opens, and a request without a body adds an empty text.
  page.on('request', (request) => sent.push(request.postData() ?? ''))
  await open(page, `${screens}/TimeAttendance`)
  const take = page.getByRole('button', { name: 'Take a picture' })
  // A trial click waits until the button can be pressed but does not press it. The wait for the
  // upload thus starts only once the page is ready.
  await take.click({ trial: true })
  const uploaded = page.waitForResponse(/FileUpload/)
  await take.click()
  expect((await uploaded).ok()).toBe(true)
  await page.getByText('Record time - done').waitFor()
  // Both coordinates must appear in this order somewhere in the bodies, which are joined into one
  // text.
  expect(sent.join()).toMatch(/3\.1412.*101\.6865/)
  expect(faults).toEqual([])

  const blocked = await openApp(phone, `${screens}/TimeAttendance`, { permissions: ['camera'] })
  await blocked.page.getByText('Your location is blocked. Allow location').waitFor()
})

test('a tablet station that is reopened without a connection still takes a clock', async () => {
  // This employee is entered later at the station, digit by digit.
  await (await callAs('hr')).put('/api/Employee/', { emp_code: '9025', emp_firstname: 'Early', emp_lastname: 'Bird' })
  const tablet = await takePhone()
  const viewport = { width: 1024, height: 768 }
  const station = `${screens}/TimeAttendanceQRStation`
  await tablet.film(face)
  const online = await openApp(tablet, '/Login/DEMO', { viewport })
  await signInOnPhone(online.page, 'hr')
  await waitUntilKept(online.page)
  // Only the part after the # changes, so the app moves to the station without being loaded again.
  await online.page.goto(new URL(`#${station}`, online.page.url()).href)
  await online.page.getByRole('img', { name: 'QR Code' }).waitFor()
  const asked = await online.page.evaluateHandle(() => {
    // The original function has to be bound, because the browser refuses a call that is detached
    // from mediaDevices. The wrapper notes which camera is wanted and then passes the request on.
    const [ways, ask] = [[] as unknown[], navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices)]
    navigator.mediaDevices.getUserMedia = (wanted) => {
      ways.push((wanted!.video as MediaTrackConstraints).facingMode)
      return ask(wanted)
    }
    return ways
  })
  for (const name of [/scan/i, 'Switch camera']) await online.page.getByRole('button', { name }).click()
  // The handle refers to the living array in the page, so every poll also sees what was added
  // since.
  await expect.poll(() => asked.jsonValue()).toEqual(['user', 'environment'])

  const { page } = await openApp(tablet, station, { viewport, offline: true, permissions: ['camera'] })
  await page.getByText('Your location is blocked. Allow location').waitFor()
  // The names are matched exactly, as a single digit could otherwise fit other buttons too.
  for (const name of ['9', '0', '2', '5', 'Clock in or out', 'Take a picture'])
    await page.getByRole('button', { name, exact: true }).click()
  await page.getByText('Successfully record time').waitFor()
})
