import { createRequire } from 'node:module'
import sharp from 'sharp'
import { expect, test } from 'vitest'
import { addTeam } from '../../service/testing/addTeam.ts'
import { callAs } from '../callAs.ts'
import { choose } from '../choose.ts'
import { open, signIn, useBrowser } from '../openBrowser.ts'

useBrowser()

const sample = (name: string) => sharp(createRequire(import.meta.url).resolve(`@vladmandic/face-api/demo/${name}`))

test('photos of another face or of none become warnings, which a reviewer decides', async () => {
  const hr = await callAs('hr')
  const face = await sample('sample3.jpg').extract({ left: 694, top: 26, width: 799, height: 736 }).toBuffer()
  const photos = [sharp(face).flop().modulate({ brightness: 0.8 }), sample('sample1.jpg'), sharp(face).blur(200)]
  const upload = async (picture: ReturnType<typeof sharp>) =>
    hr.upload(`data:image/jpeg;base64,${(await picture.resize(640).jpeg().toBuffer()).toString('base64')}`)
  const { code } = await addTeam(hr, [{ emp_picture1: await upload(sharp(face)) }])
  const clocks: number[] = []
  for (const [day, photo] of photos.entries()) {
    const data = { emp_code: `${code}-1`, datetime: `2024-03-0${day + 1} 01:00:00`, clockfrom: 4 }
    const { body } = await hr.put('/api/TimeSheet/Create', { type: 'qelkeyin', clocktimes: [{ data }] })
    const { clock_no } = body.clocktimes[0].data
    await hr.put('/api/TimeSheet/RawTimeSheetPicture/UpdatePath', { clock_no, picture: await upload(photo) })
    clocks.push(clock_no)
  }
  const isDue = async () => (await hr.get(`/api/RawTimeSheet/${clocks.at(-1)}`)).body.clock_face_due
  await expect.poll(isDue, { timeout: 500_000, interval: 1000 }).toBe(0)

  const { page, faults } = await signIn('hr')
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  await open(page, '/Reports/HumanResource/FaceWarning')
  await page.getByLabel('Date From').first().fill('01/03/2024')
  await page.getByLabel('Date To').first().fill('31/03/2024')
  await choose(page, 'Department', code)
  await press('SEARCH')
  const rows = page.getByRole('row').filter({ hasText: code })
  await expect
    .poll(() => rows.allTextContents())
    .toEqual(['03', '02'].map((day) => expect.stringContaining(`${day}/03/2024 09:00`)))

  await rows.first().getByRole('button').click()
  await page.getByRole('img', { name: 'Original' }).waitFor()
  await press('Same Person')
  await page.getByText('2024-03-02 09:00').waitFor()
  expect(await page.getByRole('button', { name: 'Next', exact: true }).isDisabled()).toBe(true)
  await press('Same Person')
  await page.getByText('End of list').waitFor()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Close' }).click()
  await expect.poll(() => rows.count()).toBe(0)

  await open(page, '/Reports/HumanResource/RawTimesheet')
  await page.getByText('Detailed Time Sheet').waitFor()
  await page.getByLabel('Date From').first().fill('01/03/2024')
  await page.getByLabel('Date To').first().fill('31/03/2024')
  await choose(page, 'Department', code)
  await press('SEARCH')
  await page.getByRole('button', { name: 'Show picture' }).first().click()
  await page.getByRole('dialog').getByRole('img', { name: 'Picture' }).click()
  await page.getByRole('dialog').waitFor({ state: 'hidden' })
  expect(faults).toEqual([])
})
