import { randomText } from './randomText.ts'

/**
 * Marks the saves of one new document. It stays the same until one of them is answered, so that saving again after a
 * lost answer never stores the document twice, however often that is tried and whatever has been changed since.
 */
export class RequestId {
  value = randomText(24)

  /** What is saved next is another document. */
  renew(): void {
    this.value = randomText(24)
  }
}
