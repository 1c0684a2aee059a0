import { reaction } from 'mobx'
import type { Row } from '../../core/resource.ts'
import { isDate } from '../../forms/dates.ts'

/**
 * Lets a period's end follow its start when that moves beyond it, and back again when that was a slip: half a day would
 * become a whole week. It ends with the record.
 */
export function keepInOrder(record: Row, from: string, to: string): void {
  let followed: unknown
  reaction(
    () => record[from],
    (start) => {
      const end = record[to]
      if (isDate(start) && isDate(end) && (end < start || end === followed)) followed = record[to] = start
    },
  )
}
