import { afterAll, beforeAll, describe, it } from 'vitest'
import { expectBooksInOrder } from '../../testing/expectBooksInOrder.ts'
import { openTestService, type TestService } from '../../testing/openTestService.ts'

let test: TestService
beforeAll(async () => {
  test = await openTestService()
})
afterAll(() => test.close())

describe.each(['Kestrova Trading', 'Kestrova Retail'])('the books of %s', (company) => {
  it('are in order', () => expectBooksInOrder(test, company))
})
