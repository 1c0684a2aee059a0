import { reaction } from 'mobx'
import type { Row } from '../../core/resource.ts'

/** True for a date as the date fields store it; what can't be read they keep as it was typed. */
export const isDate = (value: unknown): value is string => /^\d{4}-\d{2}-\d{2}$/.test(value as string)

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
