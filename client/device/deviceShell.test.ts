/*
 * Drives the device services against a simulated phone. The tests set up what the phone holds or
 * which plug-in call fails, go through `deviceShell` or `geoLocationService`, and then compare the
 * answers or the files that reached the phone. The phone and the learned clock are shared by all
 * tests here.
 */
import { beforeEach, expect, it } from 'vitest'
// Takes the place of the device shell, so it comes before all that asks for one.
import { simulatedDevice as device } from './simulated/simulatedDevice.ts'
import { deviceShell } from './deviceShell.ts'
import { geoLocationService } from './geoLocationService.ts'
import { rightTime } from './rightTime.ts'
import { toFileName } from './toFileName.ts'

// Position and clock are not reset: a test added after the position test would start with its old
// reading and shifted time.
beforeEach(() => Object.assign(device, { files: [], failures: {}, code: undefined }))

it('answers as the device does, and nothing for what it lacks', async () => {
  expect(deviceShell.isDeviceShellApp()).toBe(true)
  await deviceShell.start()
  expect(await deviceShell.getSimInfo()).toMatchObject({ countryCode: 'my' })
  expect([await deviceShell.scanCode(), await deviceShell.readSecret('key')]).toEqual([undefined, undefined])
  device.code = 'PRD-1'
  await deviceShell.writeSecret('key', 'value')
  expect([await deviceShell.scanCode(), await deviceShell.readSecret('key')]).toEqual(['PRD-1', 'value'])
  device.failures = { 'BarcodeScanner.scan': 'No camera' }
  await expect(deviceShell.scanCode()).rejects.toThrow('No camera')
})

it('stores files whole under safe names and hands them on by their kind', async () => {
  // The values wrap at 256, so index 256 holds 0 again.
  const bytes = Uint8Array.from({ length: 70_000 }, (_, index) => index)
  await deviceShell.saveFileToDevice(new Blob([bytes]), 'Report.PDF')
  // The same name again with far less content: the check for "short" below would show any rest of
  // the 70,000 bytes.
  await deviceShell.saveFileToDevice(new Blob(['short']), 'Report.PDF')
  await deviceShell.saveFileToDevice(new Blob(['x']), 'a.tar.gz')
  await deviceShell.shareFile(new Blob(['x']), '../240131_14:05PM_ใบเสร็จ.pdf')
  expect(device.files.map(({ name, how, contentType }) => [name, how, contentType])).toEqual([
    ['Report.PDF', 'opened', 'application/pdf'],
    ['Report.PDF', 'opened', 'application/pdf'],
    ['a.tar.gz', 'opened', undefined],
    ['240131_1405PM_ใบเสร็จ.pdf', 'shared', undefined],
  ])
  expect(new Uint8Array(await device.files[0]!.file.arrayBuffer())).toEqual(bytes)
  expect(await device.files[1]!.file.text()).toBe('short')
  // A cancelled share counts as done, while a file that no program opens is a failure the caller
  // hears of.
  device.failures = { 'Share.share': 'Share canceled', 'FileOpener.open': 'No program' }
  await deviceShell.shareFile(new Blob(['x']), 'a.pdf')
  await expect(deviceShell.saveFileToDevice(new Blob(['x']), 'a.pdf')).rejects.toThrow('No program')
})

it('makes names that every file system takes', () => {
  const names = [
    'a/b\\c?.xlsx',
    '..\\.profile',
    'a\u202Efdp.exe\u0000',
    ' . ',
    `${'ก'.repeat(300)} v2.pdf`,
    `Lease ${'Lim Brothers '.repeat(5)}signed v2.pdf`,
    'Sales 12.5 kg',
  ]
  // Length isn't judged by characters alone: the Lease name keeps its 84, while the Thai one is
  // cut to 53, which take 145 bytes in UTF-8. The cut falls in the middle, so the version and the
  // extension stay.
  expect(names.map(toFileName)).toEqual([
    'c.xlsx',
    'profile',
    'afdp.exe',
    'file',
    `${'ก'.repeat(24)}…${'ก'.repeat(21)} v2.pdf`,
    `Lease ${'Lim Brothers '.repeat(5)}signed v2.pdf`,
    'Sales 12.5 kg',
  ])
})

it('reads the position with its accuracy, and never an old one', async () => {
  const { position } = device
  expect(await geoLocationService.getCurrentPosition(5000)).toMatchObject({
    success: true,
    ...position,
    time: expect.closeTo(Date.now(), -3),
  })
  // Two minutes is too old even though the plug-in answers without an error; the failure carries
  // zeros for coordinates.
  device.position = { ...position, time: Date.now() - 120_000 }
  const nowhere = { success: false, latitude: 0, longitude: 0 }
  expect(await geoLocationService.getCurrentPosition(5000)).toEqual({
    ...nowhere,
    code: 2,
    message: 'The device knows only an old position.',
  })
  // The satellites are right, and the device's clock is two minutes ahead of them.
  rightTime.learn(new Date(Date.now() - 120_000).toUTCString())
  // The same reading passes now, since its age is measured against the learned time and comes to
  // about nothing.
  expect(await geoLocationService.getCurrentPosition(5000)).toMatchObject({ success: true })
  device.failures = { 'Geolocation.getCurrentPosition': 'Location services are not enabled.' }
  expect(await geoLocationService.getCurrentPosition(5000)).toEqual({
    ...nowhere,
    code: 2,
    message: 'Location services are not enabled.',
  })
})
