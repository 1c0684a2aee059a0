import { reaction } from 'mobx'
import type { Row } from '../../core/resource.ts'
import { isDate } from '../../forms/dates.ts'

/** Lets a period's end follow its start when that moves beyond it. It ends with the record. */
export function keepInOrder(record: Row, from: string, to: string): void {
  reaction(
    () => record[from],
    (start) => {
      const end = record[to]
      if (isDate(start) && isDate(end) && end < start) record[to] = start
    },
  )
}
