/*
 * Walks the administration pages in a browser: importing employees from a workbook, shaping export
 * templates, entering users of a department, paying bills and keeping the report server settings.
 * Each test signs in on its own and ends by expecting the list of faults from that visit to be
 * empty, so a journey can fail although its steps went through. Values that depend on the data,
 * such as a department, a port or the day of a log entry, are read off the page first and then
 * used in later steps.
 */
import { readFile } from 'node:fs/promises'
import { read, utils, write } from '@e965/xlsx'
import type { Page, Response } from 'playwright-core'
import { expect, test } from 'vitest'
import { callAs } from '../callAs.ts'
import { choose } from '../choose.ts'
import { findBarriers } from '../findBarriers.ts'
import { open, signIn, useBrowser } from '../openBrowser.ts'

useBrowser()

/**
 * The name is matched in full because Playwright otherwise accepts a part of it in any case: 'Pay'
 * would also find 'Payment History', and a click on two matches fails.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()

test('a sheet with faults is imported row by row, and each refused row says why', async () => {
  const { page, faults } = await signIn('hr', 'desktop', 'Kestrova Retail')
  await open(page, '/SetupUtilities/UserSetup/ImportEmployee')
  // The name and type are the same for each upload, so the content alone decides whether the page
  // takes the file.
  const chooseFile = (buffer: Buffer) =>
    page.locator('[type=file]').setInputFiles({ name: 'staff.xlsx', mimeType: 'application/octet-stream', buffer })
  await chooseFile(Buffer.from('no workbook'))
  await page.getByText('Invalid source file.').click()

  // The employees stand in the second sheet. The first one has an 'Employee Code' heading too, so
  // the page can't settle for the first sheet or for that heading alone.
  const book = utils.book_new(utils.aoa_to_sheet([['Employee Code'], ['NOT READ']]), 'Notes')
  // Z901 tries the reading: a heading with a leading space and small letters, a name that looks
  // like a tag, and a date kept as the number 45351, which is 29 February 2024. Z902 gives its
  // date as text with 31 in the place of the month, and the last row repeats the code Z901.
  const rows = [
    ['Employee Code', 'First Name', ' last name', 'Date Join', 'Email'],
    ['Z901', 'Nurul', '<Huda>', { t: 'n', v: 45351, z: 'd-mmm-yy' }],
    ['Z902', 'Anan', 'Chai', '12/31/2024'],
    ['Z901', 'Again'],
  ]
  utils.book_append_sheet(book, utils.aoa_to_sheet(rows), 'Staff')
  await chooseFile(write(book, { type: 'buffer' }))
  const first = page.getByRole('row', { name: 'Nurul' })
  await first.getByText('29/02/2024').waitFor()
  // Whichever department comes first will do. Its text is read before the click, while the option
  // is still on show, and has the form 'code : name'.
  await first.getByRole('combobox').click()
  const department = await page.getByRole('option').first().innerText()
  await page.getByRole('option').first().click()
  // Leaving with rows still to be imported raises a question. 'No' stays on the page with the rows
  // and the chosen department, which the import then needs.
  await page.getByRole('link', { name: 'User Setup' }).click()
  await press(page, 'No')
  await press(page, 'IMPORT')
  await page.getByRole('row', { name: /12\/31\/2024.*The date is not valid/ }).waitFor()
  await page.getByRole('row', { name: /Again.*The employee code is taken/ }).waitFor()
  // Takes the colour that the browser really applies, so the refusal must differ from the plain
  // text of its row whatever styles bring that about.
  const colourOf = (text: string) =>
    page
      .getByText(text)
      .last()
      .evaluate((cell) => getComputedStyle(cell).color)
  expect(await colourOf('The employee code is taken')).not.toBe(await colourOf('Again'))
  expect(await findBarriers(page)).toEqual([])

  await open(page, '/HumanResource/Master/EmployeeListing')
  await page.getByRole('searchbox').fill('Z90')
  await page.keyboard.press('Enter')
  // The listing shows only the name of the department, hence the part after ' : '. The 's' flag
  // lets the dots run across the breaks between cells.
  expect(await page.getByRole('row', { name: 'Z901' }).innerText()).toMatch(
    new RegExp(`<Huda>.*${department.split(' : ')[1]}.*29/02/2024`, 's'),
  )
  await press(page, 'Search Options')
  // The wait for the download starts along with the click. Begun afterwards, it could miss a file
  // that comes at once.
  const [list] = await Promise.all([page.waitForEvent('download'), press(page, 'EXPORT')])
  // A department that was merged into this one is no choice any more.
  const merged = { dept_code: 'MERGED', dept_deptname: department.split(' : ')[1], dept_active: 0 }
  // Two departments now bear the same name, one of them inactive. The exported list has to lead
  // back to the active one, which the combobox shows below.
  expect((await (await callAs('admin', 'Kestrova Retail')).put('/api/Department/', merged)).status).toBe(200)
  await open(page, '/SetupUtilities/UserSetup/ImportEmployee')
  // The exported list goes back in as it is, so its headings, names and dates must be readable by
  // the import. Z901 exists since the first import and is therefore refused this time.
  await chooseFile(await readFile(await list.path()))
  expect(await first.innerText()).toMatch(/Z901.*<Huda>.*29\/02\/2024/s)
  expect(await first.getByRole('combobox').innerText()).toContain(department)
  await press(page, 'IMPORT')
  await page.getByRole('row', { name: /Huda.*The employee code is taken/ }).waitFor()
  expect(faults).toEqual([])
})

test('a master template is copied and rearranged, and rows are exported by the copy', async () => {
  const { page, faults } = await signIn('admin')
  await open(page, '/SetupUtilities')
  await page.getByRole('link', { name: 'Export Template' }).click()
  await page.getByRole('row', { name: 'Top Selling Products' }).getByRole('button', { name: 'Edit' }).click()
  await page.getByRole('heading', { name: 'Template Header' }).waitFor()
  await press(page, 'SEARCH')
  await page.getByRole('row', { name: 'Top Selling Products' }).getByRole('button', { name: 'Edit' }).click()
  // The first CREATE has no template name and must be refused. The form stays open, and the second
  // one makes the copy.
  await press(page, 'CREATE')
  await page.getByText('Name: cannot be blank!').waitFor()
  await page.getByLabel('Template Name').fill('Takings')
  await page.getByRole('textbox', { name: 'Net Sales' }).fill('Takings')
  // The button still goes by the old heading here, although the box already says 'Takings'. Once
  // the copy is created, the same button is called 'Move: Takings'.
  await page.getByRole('button', { name: 'Move: Net Sales' }).press('ArrowUp')
  await press(page, 'CREATE')
  await page.getByRole('heading', { name: 'Takings' }).waitFor()
  // This move serves to leave something unsaved, so that going back to the list asks first.
  await page.getByRole('button', { name: 'Move: Takings' }).press('ArrowDown')
  await press(page, 'BACK TO LIST')
  await page.getByText('Leave without saving?').waitFor()
  await press(page, 'Yes')

  await open(page, '/Sample/Component/DataListing')
  await press(page, 'Export by a template')
  await page.getByRole('row', { name: 'Takings' }).getByRole('button', { name: 'Edit' }).click()
  await page.getByLabel('Template Name').fill('Best sellers 1/2027')
  // Space switches the column off from the keyboard, which is why the exported sheet goes straight
  // from 'Product' to 'Takings'.
  await page.getByLabel('Active: Quantity').press('Space')
  await press(page, 'SAVE')
  const [download] = await Promise.all([page.waitForEvent('download'), press(page, 'Best sellers 1/2027')])
  // A slash can't stand in a file name, so '1/2027' arrives as '1-2027', while the button keeps
  // the slash.
  expect(download.suggestedFilename()).toBe('Best sellers 1-2027 export.xlsx')
  const sheet = read(Buffer.concat(await (await download.createReadStream()).toArray())).Sheets.Sheet1!
  // With header: 1 each row comes as a plain array, so the first two are the headings and the
  // first product.
  expect(utils.sheet_to_json(sheet, { header: 1 }).slice(0, 2)).toEqual([
    ['Product', 'Takings'],
    ['Jasmine Rice 5 kg', 3468.05],
  ])

  await press(page, 'CLOSE')
  await open(page, '/Reports/Product/TopSelling/Yearly')
  await page.getByText('COMPANY').click()
  await page.getByRole('button', { name: 'Print or export' }).click()
  await page.getByRole('menuitem', { name: 'BY A TEMPLATE' }).click()
  // A part of the name is enough here, and the row is the template renamed above: a report offers
  // it as well as the sample listing.
  await page.getByRole('row', { name: 'Best sellers' }).waitFor()
  await press(page, 'CLOSE')

  await open(page, '/Sample/Component/DataListing')
  await press(page, 'The same as a button')
  await press(page, 'Export')
  await page.getByRole('menuitem', { name: 'Add new template' }).click()
  await page.getByRole('button', { name: 'ADD', exact: true }).waitFor()
  expect(faults).toEqual([])
})

test("the department's user entry offers employees with their departments, and UNLOCK at the limit", async () => {
  const { page, faults } = await signIn('admin')
  await open(page, '/SetupUtilities/UserSetup/UserByDepartment/4')
  await page.getByRole('button', { name: 'UNLOCK' }).waitFor()
  // The option joins code, name and department, so finding it by that text also proves that the
  // department is shown.
  await page.getByRole('combobox', { name: 'Employee', exact: true }).fill('Aminah')
  await page.getByRole('option', { name: 'E001 : Aminah Rahman : Management' }).click()
  await page.getByRole('button', { name: /^Add.*Employee/ }).click()
  await page.getByRole('dialog').getByRole('heading', { name: 'Employee' }).waitFor()
  expect(faults).toEqual([])
})

test('three bills are paid at once, and the history shows it', async () => {
  const { page, context, faults } = await signIn('admin')
  await open(page, '/Billing/Dashboard')
  await page.getByText(/Free-Tier: 5 Active User/).waitFor()
  expect(await findBarriers(page)).toEqual([])
  const pay = async () => {
    const [checkout] = await Promise.all([
      context.waitForEvent('page'),
      // Until a busy machine has opened the new window, it may be gone again.
      page.getByText('Please follow the payment steps in the new window.').waitFor(),
      press(page, 'Pay'),
    ])
    await checkout.getByText('Total').waitFor()
    // Its own end of loading must not be taken for that of the next page.
    await checkout.waitForLoadState()
    // Counted before paying, and only after the page has loaded, since count() doesn't wait and
    // would give 0 on an unfinished page.
    const billCount = await checkout.locator('tbody tr').count()
    // Each press loads the page anew, and the loop goes on until it says that the bills are paid,
    // however many presses that takes.
    while (!(await checkout.getByText('These bills are paid.').count()))
      await Promise.all([checkout.waitForEvent('load'), press(checkout, 'Pay now')])
    await page.reload()
    return billCount
  }
  // A month that has begun since the demo was made has brought a fourth.
  expect(await pay()).toBeOneOf([3, 4])
  // A user whom somebody adds meanwhile raises this month's bill, which is then paid again.
  const owed = page.getByRole('region', { name: 'Outstanding Balance' }).getByText(/^\$/)
  const readOwed = () => owed.waitFor().then(() => owed.innerText())
  // Each round pays what is owed and reloads the dashboard, so the amount is read afresh until
  // nothing is left.
  while ((await readOwed()) !== '$0.00') await pay()
  expect(await page.getByRole('button', { name: 'Pay', exact: true }).isDisabled()).toBe(true)
  await press(page, 'Payment History')
  await expect.poll(() => page.getByRole('dialog').getByRole('img', { name: 'Yes' }).count()).toBe(10)
  expect(faults).toEqual([])
})

test('the stored password of the report server stays when its box is left empty', async () => {
  const { page, faults } = await signIn('admin', 'desktop', 'Kestrova Retail')
  await open(page, '/SetupUtilities/KestrovaApiSetup')
  const host = page.getByLabel('Kestrova URL')
  const warning = page.getByText('The password is sent unencrypted.')
  await warning.waitFor()
  const plain = await host.inputValue()
  // The stored address has no https, hence the warning. With https in front the warning must go,
  // and then the old address is put back so that the save changes nothing.
  await host.fill(`https://${plain}`)
  await warning.waitFor({ state: 'detached' })
  await host.fill(plain)
  const port = page.getByLabel('Kestrova Api DB Port')
  const stored = await port.inputValue()
  // A port can't be left empty, unlike the password, whose box this test never touches before it
  // saves.
  await port.fill('')
  await press(page, 'UPDATE')
  await page.getByText('You need to enter Kestrova Api DB Port to proceed!').waitFor()
  await port.fill(stored)
  await press(page, 'UPDATE')
  await page.getByText('Record saved.').waitFor()

  await open(page, '/SetupUtilities/SystemAudit/AuditLogs')
  await choose(page, 'Module', 'Company Setting')
  await press(page, 'SEARCH')
  const saved = page.getByRole('row', { name: /:admin.*Edit Report Server Company Setting/ })
  // The day that a row shows finds it.
  const [day] = /\d\d\/\d\d\/\d{4}/.exec(await saved.innerText())!
  await page.getByRole('textbox', { name: 'Created' }).fill(day)
  // The search for the module may still be under way.
  const isByDay = (reply: Response) => reply.request().postData()?.includes(day.split('/').reverse().join('-')) ?? false
  const [found] = await Promise.all([page.waitForResponse(isByDay), page.keyboard.press('Enter')])
  // The reply is examined rather than the page, where the row of the earlier search may still
  // stand and would pass for a find.
  expect(await found.text()).toContain('Report Server')
  expect(faults).toEqual([])
})
