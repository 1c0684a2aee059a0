/*
 * Changes the unit of a product through its entry screen and reads back what the service has
 * stored. Two products are made, one with 480 in stock and one with none, since only the first
 * should lead to a question.
 */
import { expect, it, vi } from 'vitest'
import { notices, notyHelper } from '../../core/notices.ts'
import { observeScreen } from '../../core/screen.ts'
import { openShop } from '../../testing/openShop.ts'
import { withRealService } from '../../testing/withRealService.ts'
import ProductEntryCtrl from './ProductEntryCtrl.ts'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))

const real = withRealService()

it('tells what the stock will say before another unit counts it', async () => {
  await real.signIn('admin')
  const [stocked, none] = [480, 0].map((stock) => openShop(real.test).addProduct({ stock }))
  const admin = await real.test.signIn('admin')
  const change = async (prdt_no: number, answer?: 'Yes' | 'No') => {
    const params = { prdt_no: String(prdt_no) }
    const path = `/Inventory/Master/Product/${prdt_no}`
    const form = observeScreen(new ProductEntryCtrl({ path, params, keys: ['prdt_no'], member: 'Product' }))
    await form.open()
    form.record.prdt_unit = 'BOX'
    // Not awaited yet: the save stays pending until the question is answered, so awaiting it here
    // would never get to the answer below.
    const saving = form.update(form.record)
    if (answer) {
      await expect.poll(() => notices.current?.text).toBe('480 PCS will count as 480 BOX')
      notyHelper.answer(notices.current!.buttons!.find(({ text }) => text === answer)!)
    }
    await saving
    form.close()
    return (await admin.get(`/api/Product/${prdt_no}`)).body.prdt_unit
  }
  // The three changes run one after the other. "No" has to come first, because it leaves the
  // stocked product in PCS and the "Yes" that follows can then still ask about the same change.
  expect([await change(await stocked!, 'No'), await change(await stocked!, 'Yes'), await change(await none!)]).toEqual([
    'PCS',
    'BOX',
    'BOX',
  ])
})
