/*
 * Takes requests through their life in the browser: a leave over two levels, a missed clock and a
 * change of date, then the HR screens for chains, budgets and a report. In the first test three
 * people work in turn on one request, which they find by its number or its path. Its budget of 5
 * days shows what each step does: 2 are left after approval, and 5 again after cancelling. Each
 * test ends by requiring that its visits noted no faults.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { callAs } from '../callAs.ts'
import { choose } from '../choose.ts'
import { findBarriers } from '../findBarriers.ts'
import { open, signIn, useBrowser } from '../openBrowser.ts'

useBrowser()

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()
const box = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true })
/**
 * Looks in the main part, so that the same words in a menu or banner do not count. The first match
 * is taken because waitFor fails when a locator finds several.
 */
const sees = (page: Page, text: string) => page.getByRole('main').getByText(text, { exact: true }).first().waitFor()

test('a leave goes through two levels on phones; cancelled it returns its days, and rejected it says why', async () => {
  const office = await callAs('hr')
  const { approval_no } = (
    await office.put('/api/Approval/', {
      approval_code: 'STUDY',
      approval_name1: 'Study Leave',
      approval_grp_no: 1,
    })
  ).body
  // The budget belongs to an employee and not to a login, so the employee number of the staff user
  // is needed first.
  const { user_emp_id } = (await (await callAs('staff')).get('/api/User/Info')).body
  await office.put('/api/ApprovalBudget/', {
    budget_emp_no: user_emp_id,
    budget_approval_no: approval_no,
    budget_number: 5,
  })
  const visits = await Promise.all([signIn('staff', 'phone'), signIn('admin', 'phone'), signIn('hr', 'phone')])
  // Follows the order of the sign-ins above. Here admin decides on the first level and hr on the
  // second.
  const [{ page: staff }, { page: supervisor }, { page: hr }] = visits
  // The option is found by its balance, so this step is a check too: it cannot go on until a
  // budget with that balance is offered.
  const startLeave = async (balance: number) => {
    await open(staff, '/Approval/Transaction/Leave')
    await staff.getByRole('combobox', { name: 'Leave Type' }).click()
    await staff.getByRole('option', { name: 'STUDY : Study Leave' }).click()
    await staff.getByRole('combobox', { name: 'Budget' }).click()
    await staff.getByRole('option', { name: `Balance : ${balance}` }).click()
  }
  const giveUp = async () => {
    await press(staff, 'BACK TO LIST')
    await press(staff, 'Yes')
  }

  await startLeave(5)
  await box(staff, 'Date From').fill('2060-03-05')
  await box(staff, 'Date To').fill('2060-03-07')
  // 5, 6 and 7 March: both ends count. The page works the number out after the dates are filled,
  // hence the poll.
  await expect.poll(() => box(staff, 'Days').inputValue()).toBe('3')
  await box(staff, 'Date To').press('Escape')
  await box(staff, 'Description').fill('Examinations <b>')
  // On a slow line nobody sends the request without the paper that he has just attached.
  await staff.route('**/api/FileUpload*', (route) => setTimeout(() => void route.continue(), 1500))
  const paper = { name: 'Invitation.txt', mimeType: 'text/plain', buffer: Buffer.from('9 March') }
  await staff.locator('input[type=file]').setInputFiles(paper)
  // The upload is still held back for 1.5 seconds here. The two clicks must make one request: the
  // balance of 2 further down has room for three days once, not twice.
  await staff.getByRole('button', { name: 'CREATE' }).dblclick()
  await staff.getByRole('button', { name: 'DELETE', exact: true }).waitFor()
  expect(await box(staff, 'File').inputValue()).toBe(paper.name)
  // Read after DELETE has appeared, when the page stands at the stored request. The path brings hr
  // and staff back to it later.
  const path = new URL(staff.url()).hash.slice(1)
  const number = await box(staff, 'Docno').inputValue()

  await open(supervisor, '/Approval')
  await supervisor.getByRole('button', { name: 'Messages' }).click()
  await supervisor.getByText(number).click()
  await press(supervisor, 'APPROVE')
  await sees(supervisor, 'In-Progress')
  await press(supervisor, 'BACK TO LIST')
  await supervisor.getByRole('heading', { name: 'Leave By Approver' }).waitFor()

  await open(hr, '/Approval/Transaction/ApproverLeaveListing')
  await box(hr, 'Docno').fill(number)
  await press(hr, 'SEARCH')
  // Waits until the search has narrowed the list to one row. With more rows the click on Edit
  // would fail as ambiguous.
  await expect.poll(() => hr.getByRole('button', { name: 'Edit' }).count()).toBe(1)
  await hr.getByRole('button', { name: 'Edit' }).click()
  await press(hr, 'APPROVE')
  await sees(hr, 'Approved')
  await startLeave(2)
  await giveUp()

  // By its key: it stands where "APPROVE" was just now, and so takes no quick second press.
  await hr.getByRole('button', { name: 'Cancel', exact: true }).press('Enter')
  await press(hr, 'Yes')
  await hr.getByRole('button', { name: 'CREATE' }).waitFor()
  await open(staff, '/Approval/Transaction/LeaveListing')
  // The cancelled request stays in the list and is rejected further down, but its 3 days are back
  // in the budget: 2 + 3 = 5.
  await sees(staff, number)
  await startLeave(5)
  await giveUp()

  await open(hr, path)
  await press(hr, 'REJECT')
  const slide = hr.getByRole('dialog', { name: 'Approval Rejection Message' })
  // Searched inside the dialog, as the page has a REJECT of its own. An empty reason is refused,
  // and the dialog stays open for the next try.
  await slide.getByRole('button', { name: 'REJECT' }).click()
  await hr.getByText('Reject Message: cannot be blank!').waitFor()
  await slide.getByRole('textbox').fill('Not in March')
  await slide.getByRole('button', { name: 'REJECT' }).click()
  // Staff could otherwise open the request before the rejection is through and find no message.
  await slide.waitFor({ state: 'detached' })
  await open(staff, path)
  await sees(staff, 'Not in March')
  // Takes the form's buttons whose name begins with btn. After a rejection staff are left with
  // nothing but the way back.
  expect(await staff.locator('form button[name^=btn]').allTextContents()).toEqual(['BACK TO LIST'])
  expect(await findBarriers(staff)).toEqual([])
  expect(visits.flatMap(({ faults }) => faults)).toEqual([])
})

test('a missed clock is asked for and deleted; a change of date is approved and cancelled', async () => {
  const visits = await Promise.all([signIn('cashier'), signIn('admin')])
  const [{ page }, { page: supervisor }] = visits
  await open(page, '/Approval/Transaction/TimeAttendanceRequest')
  await box(page, 'Clock-In/Out Date').fill('2024-03-05')
  await box(page, 'Clock-In/Out Time').fill('08:30')
  await box(page, 'Description').fill('Forgot')
  await press(page, 'CREATE')
  await page.getByRole('button', { name: 'DELETE' }).waitFor()
  // Checked once DELETE has appeared, so the time must have come through saving unchanged.
  expect(await box(page, 'Clock-In/Out Time').inputValue()).toBe('08:30')
  await press(page, 'DELETE')
  await press(page, 'Yes')
  await page.getByRole('button', { name: 'CREATE' }).waitFor()

  await open(page, '/Approval/Transaction/ChangeDate')
  await box(page, 'Objective').fill('Swap')
  await choose(page, 'Half day', '2nd half')
  await press(page, 'CREATE')
  await page.getByRole('button', { name: 'DELETE' }).waitFor()
  await open(supervisor, new URL(page.url()).hash.slice(1))
  await press(supervisor, 'APPROVE')
  await supervisor.getByText('The work schedule stays as it is').waitFor()
  // It comes up beneath the pointer, where the second half of a double click does nothing.
  await supervisor.getByRole('button', { name: 'Cancel', exact: true }).press('Enter')
  await press(supervisor, 'Yes')
  await supervisor.getByText('Record deleted.').waitFor()
  expect(visits.flatMap(({ faults }) => faults)).toEqual([])
})

test('HR builds a chain, generates budgets and exports a report', async () => {
  const { page, faults } = await signIn('hr')
  await open(page, '/Approval/Master/ApproverManagement')
  await choose(page, 'Approval Modules', 'BUDGET')
  await press(page, 'CREATE')
  await press(page, 'Ok')
  await press(page, 'Add')
  await press(page, 'Add')
  // Of the two added rows the first gets its switch and the second nothing. CREATE is therefore
  // refused until Kavitha is chosen in the last row.
  await page.getByRole('switch').first().check({ force: true })
  await press(page, 'CREATE')
  await page.getByText('You need to assign Parent or By Employees').click()
  await page.getByRole('combobox', { name: 'By Employee Defines' }).last().click()
  await page.keyboard.type('Kavitha')
  await page.getByRole('option', { name: 'Kavitha' }).click()
  await press(page, 'CREATE')
  await page.getByRole('button', { name: 'UPDATE' }).waitFor()
  await sees(page, 'E013 : Kavitha Raman')
  await press(page, 'BACK TO LIST')
  await sees(page, 'Budget')

  await open(page, '/Approval/Master/ApprovalBudgetGenerate')
  await box(page, 'Date From').fill('01/01/2061')
  await box(page, 'Date To').fill('31/12/2061')
  await box(page, 'Date To').press('Escape')
  await choose(page, 'Approval', 'Annual')
  await page.keyboard.press('Escape')
  await press(page, 'GENERATE')
  // An approval alone is too little to generate from; the scheme chosen next makes it enough.
  await page.getByText('You need to have at least 1 option to proceed!').click()
  await choose(page, 'Scheme', 'Executive')
  await page.keyboard.press('Escape')
  await press(page, 'GENERATE')
  await page.getByRole('row', { name: 'E001 : Aminah Rahman AL : Annual Leave 21 0 21' }).waitFor()

  await open(page, '/Reports/Approval/ChangeDate')
  await page.getByRole('cell', { name: 'CD0' }).first().waitFor()
  // 31 February does not exist, and the search says so. An empty field is accepted again.
  await box(page, 'Date From').fill('31/2')
  await press(page, 'SEARCH')
  await page.getByText('Invalid date').waitFor()
  await box(page, 'Date From').fill('')
  await box(page, 'Date From').press('Escape')
  await page.getByRole('cell', { name: 'CD0' }).first().waitFor()
  // The wait for the download starts before the press. Started afterwards, it could miss the
  // event.
  const [file] = await Promise.all([page.waitForEvent('download'), press(page, 'EXPORT')])
  expect(file.suggestedFilename()).toMatch(/\.xlsx$/)
  expect(faults).toEqual([])
})
