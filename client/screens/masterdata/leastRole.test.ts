/*
 * Signs in as staff who hold single rights and checks what the master-data screens still offer
 * them. The first test walks through all entities of the route table and tries the select lists of
 * each form and each listing. The other two fetch a listing by branch or by department and look at
 * the entry address that its add button and row tools got, which depends on the forms held.
 */
import { expect, it, vi } from 'vitest'
import { masterData } from '../../../common/routes/masterData.ts'
import { entityResource } from '../../core/resource.ts'
import type { ColumnDefinition } from '../../forms/definitions.ts'
import { letStaffHold } from '../../testing/planningFixtures.ts'
import { withRealService } from '../../testing/withRealService.ts'
import UserListWithBranchCtrl from '../admin/UserListWithBranchCtrl.ts'
import EmployeeListWithDepartmentCtrl from './EmployeeListWithDepartmentCtrl.ts'
import MasterEntryCtrl from './MasterEntryCtrl.ts'
import MasterListingCtrl from './MasterListingCtrl.ts'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))
const real = withRealService()

/** The fields among these whose select list is refused what it asks for. */
async function findRefused(columns: readonly ColumnDefinition[]): Promise<string[]> {
  // The lists are asked for side by side. Each column gives an empty array or its own id, and
  // flattening leaves just the ids of the refused ones.
  const asked = columns.map(async ({ id, readonly, options: { model, where, sorting } }) => {
    // A locked field lists nothing: its record brings the text along.
    if (!model || readonly) return []
    const orderColumn = (sorting as { column: string } | undefined)?.column
    // One row is enough, since only whether the service answers matters, not what it offers.
    const offered = entityResource(model as string, []).getSelectOptions({ where, orderColumn, limit: 1 })
    // Any failure counts as refused, so a broken request shows up under its field's id as well.
    return offered.then(() => []).catch(() => [id])
  })
  return (await Promise.all(asked)).flat()
}

it('whoever holds just the form or the listing of one entity is offered all its select lists', async () => {
  await real.signIn('staff')
  const refused: string[] = []
  for (const [module, members] of Object.entries(masterData))
    for (const member of Object.keys(members)) {
      // Made anew for each entity, because the path is lengthened further down for the listing.
      const context = { path: `${module}/${member}`, params: {}, keys: [], member }
      await letStaffHold(real.test, context.path)
      const form = new MasterEntryCtrl(context)
      await form.open()
      refused.push(...(await findRefused(form.entry!.tabDefs.flatMap(({ colDefs }) => colDefs))))

      // The form is done with the context by now. "/Bank" becomes "/BankListing", from which the
      // listing cuts "Listing" again to get its entry path.
      context.path += 'Listing'
      await letStaffHold(real.test, context.path)
      // The listing is fetched without being opened, as only the definitions of its search fields
      // are needed.
      refused.push(...(await findRefused((await new MasterListingCtrl(context).fetchListing()).tSearches)))
    }
  expect(refused).toEqual([])
  // Without this the test would also pass if no column had a model and nothing had been asked.
  expect(real.asked.filter(({ path }) => path.includes('/SelectOptions/')).length).toBeGreaterThan(100)
})

it.each([
  ['UserByDepartment', true],
  ['User', true],
  [undefined, false],
])('the users of his branches lead their manager to the form that he may see: %s', async (form, hasTools) => {
  const path = '/SetupUtilities/UserSetup'
  // For 'User' this gives the listing and "/SetupUtilities/UserSetup/User"; for undefined it gives
  // the listing alone, so no form is open to the manager.
  const held = ['UserByBranchListing', ...(form ? [form] : [])].map((name) => `${path}/${name}`)
  await letStaffHold(real.test, ...held)
  await real.signIn('staff')
  const screen = new UserListWithBranchCtrl({ path: `${path}/UserByBranchListing`, params: {}, keys: [] })
  const { toolBar, colTools, colToolOptions } = (await screen.fetchListing()).tOptions
  const url = form && `${path}/${form}`
  // Without a form the listing sets the tools' url to an empty string but leaves the button's
  // entry undefined; the "||" brings both to the same value for comparing.
  expect([toolBar?.entry, colTools, colToolOptions?.url || undefined]).toEqual([url, hasTools, url])
})

it.each([
  ['EmployeeByDepartment', ['EmployeeByDepartment']],
  ['Employee', ['EmployeeByDepartment', 'Employee']],
])('the employees of his departments lead their head to %s when he may see %o', async (form, forms) => {
  const path = '/HumanResource/Master'
  // The listing itself is held in both cases. In the second both forms are held too, and the
  // expected address shows that the plain Employee form then goes first.
  await letStaffHold(real.test, ...forms.concat('EmployeeByDepartmentListing').map((name) => `${path}/${name}`))
  await real.signIn('staff')
  const screen = new EmployeeListWithDepartmentCtrl({
    path: `${path}/EmployeeByDepartmentListing`,
    params: {},
    keys: [],
  })
  const { toolBar, colToolOptions } = (await screen.fetchListing()).tOptions
  expect([toolBar?.entry, colToolOptions?.url]).toEqual([`${path}/${form}`, `${path}/${form}`])
})
