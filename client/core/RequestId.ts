import { randomText } from './randomText.ts'

/**
 * Marks the saves of one new document. It stays the same until one of them is answered, so that saving again after a
 * lost answer never stores the document twice, however often that is tried and whatever has been changed since.
 */
export class RequestId {
  value: string

  constructor(value = randomText(24)) {
    this.value = value
  }

  /** What is saved next is another document. */
  renew(): void {
    this.value = randomText(24)
  }
}

/**
 * That of an entry form. Its page may end before the answer comes, and the next one shows an empty form: so the device
 * keeps what was sent until it is answered, see `settleEntries`.
 */
export class EntryId extends RequestId {
  /** Translation key of what is entered, such as "TaxInvoice". */
  readonly title: string
  /** What the next save still has to settle before it is sent, such as a question to the user. */
  before?: () => Promise<void>

  /** `page`: route of its form, or the title itself. */
  constructor(page: string) {
    super()
    this.title = page.replace(/^.*\//, '')
  }
}
