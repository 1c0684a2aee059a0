import type { Page } from 'playwright-core'
import sharp from 'sharp'
import { expect, test } from 'vitest'
import { tableOf } from '../../common/dictionary/dictionary.ts'
import { masterData, modulesOf } from '../../common/routes/masterData.ts'
import { choose } from '../choose.ts'
import { open, signIn, useBrowser } from '../openBrowser.ts'
import { registerCompany } from '../registerCompany.ts'
import { runSql } from '../runSql.ts'

useBrowser()

/** What tells one element from the others: its name, its label or its text. */
const focused = (page: Page) =>
  page.evaluate(() => {
    const { activeElement } = document
    return (
      activeElement?.getAttribute('name') ?? activeElement?.getAttribute('aria-label') ?? activeElement?.textContent
    )
  })

/** Presses Tab until the element of that name has the focus, also when its page or a search takes a while. */
async function tabTo(page: Page, name: string): Promise<void> {
  const goOn = async () => {
    const reached = await focused(page)
    if (reached !== name) await page.keyboard.press('Tab')
    return reached
  }
  await expect.poll(goOn, { interval: 5 }).toBe(name)
}

test('a clerk enters, finds, exports, changes and deletes a record without a mouse, and adds the state that is missing', async () => {
  const { page, faults } = await signIn('admin')
  const code = `K${Date.now() % 1_000_000}`
  await open(page, '/Accounting/Master/AreaListing')
  await tabTo(page, 'Add')
  await page.keyboard.press('Enter')
  await expect.poll(() => focused(page)).toBe('area_code')
  await page.keyboard.type(code)
  await page.keyboard.press('Enter')
  await page.keyboard.type('North')

  await tabTo(page, 'area_state')
  await page.keyboard.type('Far North')
  await tabTo(page, 'Add: State')
  await page.keyboard.press('Enter')
  await expect.poll(() => focused(page)).toBe('stte_code')
  await page.keyboard.type(code)
  await page.keyboard.press('Enter')
  await page.keyboard.type('Far North')
  await tabTo(page, 'btnAdd')
  await page.keyboard.press('Enter')
  await expect.poll(() => focused(page)).toBe('area_state')
  await expect.poll(() => page.getByRole('combobox', { name: 'State' }).inputValue()).toBe(`${code} : Far North`)

  // Enter leads through the form to the button that saves.
  for (let step = 0; (await focused(page)) !== 'btnCreate' && step < 20; step++) await page.keyboard.press('Enter')
  await page.keyboard.press('Enter')
  await page.getByText('Record saved.').waitFor()
  // The next record is one press away, whatever is told of this one.
  const add = page.getByRole('button', { name: 'Add', exact: true })
  await add.waitFor()
  const isFree = add.evaluate((button) => {
    const { x, y, width, height } = button.getBoundingClientRect()
    return button.contains(document.elementFromPoint(x + width / 2, y + height / 2))
  })
  expect(await isFree).toBe(true)

  const findIt = async () => {
    await tabTo(page, 'listingSearch')
    await page.keyboard.type(code)
    await page.keyboard.press('Enter')
    await expect.poll(() => page.getByRole('row', { name: code }).count()).toBe(1)
    await expect.poll(() => page.getByRole('row').count()).toBe(2)
  }
  await findIt()

  await tabTo(page, 'Search Options')
  await page.keyboard.press('Enter')
  await tabTo(page, 'EXPORT')
  const saving = page.waitForEvent('download')
  await page.keyboard.press('Enter')
  expect((await saving).suggestedFilename()).toMatch(/\.xlsx$/)

  await tabTo(page, 'Edit')
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: 'UPDATE' }).waitFor()
  await tabTo(page, 'area_name1')
  await page.keyboard.type('South')
  await tabTo(page, 'btnUpdate')
  await page.keyboard.press('Enter')
  await page.getByRole('row', { name: 'South' }).waitFor()

  await findIt()
  await tabTo(page, 'Edit')
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: 'DELETE' }).waitFor()
  await tabTo(page, 'btnDelete')
  await page.keyboard.press('Enter')
  await page.getByRole('alertdialog').waitFor()
  await page.keyboard.press('Enter')
  await expect.poll(() => page.url()).toMatch(/Area$/)
  expect(faults).toEqual([])
})

test('a wrong entry in a closed panel leads there, and what was typed stays', async () => {
  const { page, faults } = await signIn('admin')
  await open(page, '/HumanResource/Master/Employee')
  await page.getByRole('textbox', { name: 'Code', exact: true }).fill('X1')
  await page.getByRole('textbox', { name: 'Firstname' }).fill('Mali')
  await page.getByRole('button', { name: 'Contact' }).click()
  await page.getByRole('textbox', { name: 'Email', exact: true }).fill('mali.example')
  await page.getByRole('button', { name: 'Personal', exact: true }).click()
  await page.getByRole('button', { name: 'CREATE' }).click()
  await page.getByText('Email: must be only email!').waitFor()
  await expect.poll(() => focused(page)).toBe('emp_email')
  // Clicked away, the notice leaves the cursor there.
  await page.getByText('Email: must be only email!').click()
  await page.getByRole('alert').waitFor({ state: 'detached' })
  await expect.poll(() => focused(page)).toBe('emp_email')
  expect(await page.getByRole('textbox', { name: 'Email', exact: true }).inputValue()).toBe('mali.example')
  expect(faults).toEqual([])
})

test('a reader sees records but can change nothing', async () => {
  const { page, faults } = await signIn('reader')
  await open(page, '/Accounting/Master/BankListing')
  await page.getByRole('button', { name: 'Edit' }).first().click()
  await page.getByRole('button', { name: 'BACK TO LIST' }).waitFor()
  expect(await page.getByRole('textbox', { name: 'Code', exact: true }).isEditable()).toBe(false)
  expect(await page.locator('form button[name]').allInnerTexts()).toEqual(['BACK TO LIST'])
  expect(await page.getByRole('button', { name: /^Add:/ }).count()).toBe(0)
  for (const [path, heading] of [
    ['/Approval/Transaction/Leave', 'Leave'],
    ['/Approval/Master/ApproverManagement', 'Approver Management'],
    ['/Approval/Master/ApprovalBudgetGenerate', 'Approval Adjustment Generation'],
    ['/MobilePOS/MobilePOSStoreMapping', 'Store Mapping'],
    ['/SetupUtilities/Printer/DefaultPrinter', 'Default Printer'],
  ] as const) {
    await open(page, path)
    await page.getByRole('heading', { name: heading, level: 1 }).waitFor()
    const buttons = await page.locator('main button[name], main button[type=submit]').allInnerTexts()
    expect([path, buttons.filter((name) => name !== 'BACK TO LIST')]).toEqual([path, []])
  }
  expect(faults).toEqual([])
})

test('a code that is taken is told at its field, and the picture of a product comes back', async () => {
  const { page, faults } = await signIn('admin')
  const code = page.getByRole('textbox', { name: 'Code', exact: true })
  await open(page, '/Inventory/Master/Product')
  await code.fill('BEV-0001')
  await page.getByRole('textbox', { name: 'Name 1' }).fill('Pandan <Halus> <a href=x>Cake')
  await page.getByRole('textbox', { name: 'Unit' }).fill('PCS')
  await page.getByRole('textbox', { name: 'Price' }).fill('6.5')
  const choosePicture = async (width: number) => {
    const choosing = page.waitForEvent('filechooser')
    await page.getByRole('button', { name: 'Choose a picture' }).click()
    const buffer = await sharp({ create: { width, height: 300, channels: 3, background: '#1d6835' } })
      .png()
      .toBuffer()
    await (await choosing).setFiles({ name: 'cake.png', mimeType: 'image/png', buffer })
  }
  const widthOf = () =>
    page.getByRole('img', { name: 'Picture' }).evaluate((image: HTMLImageElement) => image.naturalWidth)
  await choosePicture(900)
  await expect.poll(widthOf).toBe(640)

  await page.getByRole('button', { name: 'CREATE' }).click()
  await code.and(page.locator('[aria-invalid=true]')).waitFor()
  await expect.poll(() => focused(page)).toBe('prdt_code')
  expect(await page.locator('form').getByText('Duplicate Code Detected').count()).toBe(1)
  const free = `P${Date.now() % 1_000_000}`
  await code.fill(free)
  expect(await page.locator('form').getByText('Duplicate Code Detected').count()).toBe(0)
  // An old phone is still at work on the photo when its user saves.
  await page.evaluate(() => {
    const decode = createImageBitmap
    window.createImageBitmap = async (picture: ImageBitmapSource) => {
      await new Promise((resolve) => setTimeout(resolve, 1000))
      return decode(picture)
    }
  })
  await choosePicture(500)
  await page.getByRole('button', { name: 'CREATE' }).click()
  await page.getByRole('searchbox').fill(free)
  await page.keyboard.press('Enter')
  await page
    .getByRole('row', { name: `${free} Pandan` })
    .getByText('6.50')
    .waitFor()

  expect(await page.getByRole('row', { name: free }).innerText()).toContain('Pandan <Halus> <a href=x>Cake')
  await page.getByRole('row', { name: free }).getByRole('button', { name: 'Edit' }).click()
  await expect.poll(widthOf).toBe(500)
  expect(faults).toEqual([])
})

test('a new user gets his activation mail, and another one from the listing', async () => {
  const { page, faults } = await signIn('admin')
  const login = `u${Date.now() % 1_000_000}`
  await open(page, '/SetupUtilities/UserSetup/User')
  await page.getByRole('textbox', { name: 'Login' }).fill(login)
  await page.getByRole('textbox', { name: 'Display Name' }).fill('Mei Chen')
  await page.getByRole('textbox', { name: 'Email' }).fill(`${login}@kestrova.example`)
  await page.getByRole('button', { name: 'CREATE AND SENDMAIL' }).click()
  await page.getByText('Roles: cannot be blank!').waitFor()
  await choose(page, 'Roles', 'Cashier')
  await page.keyboard.press('Escape')
  await page.locator('[data-main]', { hasText: 'CREATE AND SENDMAIL' }).click()
  await page.getByText('Record saved and sent email.').waitFor()
  await page.getByRole('button', { name: 'UPDATE AND SENDMAIL' }).waitFor()
  await open(page, '/SetupUtilities/UserSetup/UserListing')
  // The users whom other journeys add may fill the first page.
  await page.getByRole('searchbox').fill(login)
  await page.keyboard.press('Enter')
  const row = page.getByRole('row', { name: login })
  expect(await row.getByRole('button', { name: 'Reset password' }).isEnabled()).toBe(false)
  await row.getByRole('button', { name: 'Send activation e-mail' }).click()
  await page.getByText('Activation email has been sent.').waitFor()
  expect(faults).toEqual([])
})

// Work schedules have screens of their own.
const entities = Object.entries(masterData).flatMap(([module, members]) =>
  Object.keys(members)
    .filter((entity) => entity !== 'WorkSchedule')
    .map((entity) => `${module}/${entity}`),
)

test('every kind of master record is listed and has its form', async () => {
  const { page, faults } = await signIn('admin')
  page.on('response', (reply) => reply.status() >= 400 && faults.push(`${reply.status()} ${reply.url()}`))
  for (const path of entities) {
    await open(page, `${path}Listing`)
    await page.locator('[aria-busy=false]').getByText('Page').waitFor()
    await open(page, path)
    await page.getByRole('button', { name: 'CREATE', exact: true }).waitFor()
    expect([path, await page.getByRole('alert').allInnerTexts(), faults]).toEqual([path, [], []])
  }
})

test('who looks into every panel of a record and presses "Update" changes nothing', async () => {
  const { page, faults } = await signIn('admin')
  const sent: object[] = []
  await page.route(/\/api\/(Debtor|Product|Employee)\/2(\?|$)/, (route) => {
    if (route.request().method() === 'GET') return route.fallback()
    sent.push(route.request().postDataJSON())
    return route.fulfill({ json: {} })
  })
  for (const path of ['Accounting/Master/Debtor', 'Inventory/Master/Product', 'HumanResource/Master/Employee']) {
    await open(page, `/${path}/2`)
    const update = page.getByRole('button', { name: 'UPDATE', exact: true })
    await update.waitFor()
    for (const panel of await page.locator('form h2 button[aria-expanded=false]').all()) await panel.click()
    await update.click()
    await page.getByRole('searchbox').waitFor()
  }
  expect(sent).toEqual([{ dbtr_no: '2' }, { prdt_no: '2' }, { emp_id: '2' }])
  expect(faults).toEqual([])
})

test('a new company has something to choose in every mandatory list that no screen can fill', async () => {
  const { schema } = await registerCompany('Meranti Lists', 'owner@meranti-lists.example')
  const lists = Object.values(masterData)
    .flatMap((members) => Object.keys(members).flatMap((entity) => Object.values(tableOf(entity)!.columns)))
    .flatMap(({ required, to }) => (required && to && !modulesOf(to).length ? [tableOf(to)!.table] : []))
  expect(lists).not.toEqual([])
  for (const list of lists) expect(await runSql(`select from ${schema}.${list}`), list).not.toEqual([])
})

const kinds = [
  ...['Bank', 'Currency', 'Debtor', 'Term'].map((entity) => `/Accounting/Master/${entity}`),
  ...['Brand', 'Product', 'Store'].map((entity) => `/Inventory/Master/${entity}`),
  ...['Department', 'LeaveScheme', 'TimePattern'].map((entity) => `/HumanResource/Master/${entity}`),
]

test('records of ten kinds are created with their mandatory fields, found, changed and deleted', async () => {
  const { page, faults } = await signIn('admin')
  for (const path of kinds) {
    const code = `J${Date.now() % 1_000_000}`
    const row = page.getByRole('row', { name: code })
    const find = async () => {
      await page.getByRole('searchbox').fill(code)
      await page.keyboard.press('Enter')
    }
    await open(page, path)
    await fillUntilSaved(page, code)
    await find()
    await row.getByRole('button', { name: 'Edit' }).click()
    await page.getByRole('button', { name: 'UPDATE' }).click()
    await page.getByRole('searchbox').waitFor()
    await find()
    await row.getByRole('button', { name: 'Edit' }).click()
    await page.getByRole('button', { name: 'DELETE' }).click()
    await page.getByRole('alertdialog', { name: code }).getByRole('button', { name: 'Yes' }).click()
    await page.getByText(new RegExp(`${code}.* deleted\\.`)).waitFor()
    await page.getByRole('button', { name: 'CREATE' }).waitFor()
    await open(page, `${path}Listing`)
    await find()
    await page.getByText('Data not found').waitFor()
  }
  expect(faults).toEqual([])
})

/** Fills each field that the form complains about, as a newcomer would. */
async function fillUntilSaved(page: Page, code: string): Promise<void> {
  const wrong = page.locator('[aria-invalid=true]')
  const listing = page.getByRole('searchbox')
  await page.getByRole('button', { name: 'CREATE' }).click()
  for (let field = 0; field < 20; field++) {
    await wrong.or(listing).first().waitFor()
    if (await listing.isVisible()) return
    const name = await wrong.first().getAttribute('name')
    const element = page.locator(`[name=${name}]`)
    if ((await element.getAttribute('role')) === 'combobox') {
      await element.click()
      await page.getByRole('option').first().click()
    } else {
      const time = name?.endsWith('_end') ? '17:00' : '08:00'
      await element.fill((await element.getAttribute('placeholder')) === 'HH:mm' ? time : code)
    }
    // The complaint goes with the mistake.
    await element.and(wrong).waitFor({ state: 'detached' })
    if (!(await wrong.count())) await page.getByRole('button', { name: 'CREATE' }).click()
  }
  throw new Error('The form is never satisfied.')
}
