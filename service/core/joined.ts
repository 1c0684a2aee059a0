import type { Db } from '../database/database.ts'

/**
 * What a handler answers when its write needs a row that all such writes need, as a number's counter: those of the same
 * moment are then written in one transaction. The handler has only read so far; the database keeps nothing of its own
 * transaction.
 */
export class Joined<Item = unknown> {
  readonly item: Item
  /** Writes all items and answers the reply to each; an error in place of a reply refuses that item alone. */
  readonly write: (db: Db, items: readonly Item[]) => Promise<readonly unknown[]>

  constructor(item: Item, write: Joined<Item>['write']) {
    this.item = item
    this.write = write
  }
}
