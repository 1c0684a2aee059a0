import { badRequest } from '../../core/appError.ts'
import { sql } from '../../database/sql.ts'
import type { SavingRule } from '../../entities/rules.ts'

/**
 * Keeps a department from lying below itself: whoever leads one of such a circle would open the people of all of them,
 * as after two departments have changed places.
 */
export const departmentRule: SavingRule = {
  async prepare({ db }, { dept_deptparentid: parent }, before) {
    if (!before || !parent || parent === before.dept_deptparentid) return
    const isBelow = await db.row(sql`
      with recursive above as (
        select ${parent}::integer as id
        union select dept_deptparentid from thp_department join above on dept_id = id)
      select from above where id = ${before.dept_id}`)
    if (isBelow) throw badRequest('The parent department lies below this one.', ['dept_deptparentid'])
  },
}
