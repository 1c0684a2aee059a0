/*
 * Plays two people who open the same template before either saves, and checks that the second save
 * is refused until the template is opened again.
 */
import { expect, it, vi } from 'vitest'
import { templateRoute } from '../../../common/actions/admin/exportTemplate.ts'
import { notices } from '../../core/notices.ts'
import { observeScreen } from '../../core/screen.ts'
import { withRealService } from '../../testing/withRealService.ts'
import ExportTemplateHeaderEntryCtrl from './ExportTemplateHeaderEntryCtrl.ts'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))
const real = withRealService()

it('of two who rearrange a template the later must open it again', async () => {
  await real.signIn('admin')
  const open = async (trh_no: number) => {
    const path = `${templateRoute}/HeaderEntry/${trh_no}`
    const screen = observeScreen(
      new ExportTemplateHeaderEntryCtrl({ path, params: { trh_no: String(trh_no) }, keys: ['trh_no'] }),
    )
    await screen.open()
    return screen
  }
  const master = await open(2)
  // A master opens with an empty name, and a name is required: without this line create() would
  // return without saving.
  master.template!.header.trh_name = 'Mine'
  await master.create()
  // Creating redirects to the new template's entry, whose address ends in its number.
  const number = Number(location.hash.split('/').pop())
  // Both are opened before the first save, so both hold the same modification date.
  const [first, second] = [await open(number), await open(number)]
  const save = (screen: ExportTemplateHeaderEntryCtrl, title: string) => {
    screen.template!.details[0]!.trdt_display_name = title
    return screen.update()
  }
  await save(first, 'Sold')
  await save(second, 'Gone')
  expect(notices.current?.text).toBe('Somebody else has changed this record meanwhile. Please open it again.')
  const again = await open(number)
  expect(again.template!.details[0]!.trdt_display_name).toBe('Sold')
  await save(again, 'Gone')
  expect(notices.current?.text).toBe('Record saved.')
})
