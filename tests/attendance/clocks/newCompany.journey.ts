/*
 * Takes a newly registered company through its first clock and the correction of that day. The
 * owner works in the browser, while an API client signed in to the same company creates the
 * employee the screens then show. The clock keyed in at the station is the record the adjustment
 * dialog opens.
 */
import { expect, test } from 'vitest'
import { callIn } from '../../callAs.ts'
import { open, useBrowser } from '../../openBrowser.ts'
import { activate, firstPassword, registerCompany } from '../../registerCompany.ts'

useBrowser()

const screens = '/HumanResource/Transaction'

test("a new company's first employee clocks at a station without a camera, and his day can be adjusted", async () => {
  const company = await registerCompany('Jati Clocks', 'owner@jati.example')
  const { page } = await activate('owner@jati.example', 'desktop')
  const admin = await callIn(company.id, 'admin', firstPassword)
  await admin.put('/api/Employee/', { emp_code: 'J1', emp_firstname: 'First', emp_lastname: 'Hand' })
  await open(page, `${screens}/TimeAttendanceQRStation`)
  await page.getByRole('img', { name: 'QR Code' }).waitFor()
  await page.getByText('is blocked. Allow').waitFor()
  // The code is stored as "J1" and typed as "j1", so the station must match it whatever its case.
  await page.getByRole('textbox', { name: 'Employee Code' }).fill('j1')
  await page.keyboard.press('Enter')
  await page.getByText('Successfully record time').waitFor()

  await open(page, `${screens}/TimeAttendanceAdjustment`)
  await page.getByRole('row', { name: 'First Hand' }).getByRole('button', { name: 'Edit' }).click()
  const card = page.getByRole('dialog', { name: 'Time Attendance Adjustment' })
  // The station's clock must have arrived in the field first, or loading it could overwrite the
  // times typed below.
  await expect.poll(() => card.getByRole('textbox', { name: 'Clock-In' }).inputValue()).not.toBe('')
  await card.getByText('Plan not found').waitFor()
  await card.getByRole('textbox', { name: 'Clock-In' }).fill('08:00')
  await card.getByRole('textbox', { name: 'Clock-Out' }).fill('17:00')
  await card.getByRole('button', { name: 'SUBMIT' }).click()
  await page.getByRole('row', { name: /First Hand.*08:00.*17:00/ }).waitFor()
})
