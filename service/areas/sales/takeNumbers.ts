import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'

/** A counter that documents are numbered from. */
export interface Series {
  doc: string
  type: string
  name: string
}

/** The counter of a document type. */
export const seriesOf = (type: Record<'bilctrl_doc' | 'bilctrl_type' | 'bilctrl_name', string>): Series => ({
  doc: type.bilctrl_doc,
  type: type.bilctrl_type,
  name: type.bilctrl_name,
})

/** Documents that wait for an approval are numbered here. */
export const temporarySeries: Series = { doc: 'TMP', type: 'M', name: 'TMP' }

export interface Numbers extends Series {
  /** The first of the numbers taken. */
  first: number
  prefix: string
  digits: number
  /** Its type was deleted in this moment, or while a document of it waited. */
  isDeleted: boolean
}

/**
 * Raises counters by what is wanted of each. Their rows stay locked until the transaction ends, so no number is left
 * out.
 */
export async function takeNumbers(db: Db, wanted: readonly (Series & { count: number })[]): Promise<Numbers[]> {
  const taken = await db.rows<Numbers>(sql`
    update bill_control set bilctrl_cur_no = bilctrl_cur_no + count
      from json_to_recordset(${JSON.stringify(wanted)}::json) as wanted (doc text, type text, name text, count integer)
    where bilctrl_doc = doc and bilctrl_type = type and bilctrl_name = name
    returning doc, type, name, bilctrl_cur_no - count + 1 as first, coalesce(bilctrl_prefix, '') as prefix,
      coalesce(bilctrl_digit, 0) as digits, bilctrl_sys_delete_flag = 1 as "isDeleted"`)
  if (taken.length < wanted.length) throw new Error(`A counter is missing among ${JSON.stringify(wanted)}.`)
  return taken
}

/** The number as people read it. */
export const writeReference = ({ prefix, digits }: Pick<Numbers, 'prefix' | 'digits'>, number: number): string =>
  prefix + String(number).padStart(digits, '0')
