import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'

/** The mappings of the tills; those of tours lie in the same table and name no debtor. */
export const tillMappings = sql`(select * from mapping_value
  where mv_target_key1 is not null and mv_target_key2 is not null and mv_sys_delete_flag = 0) mapping`

/** Whether a store's till sells to this debtor. */
export const isTillDebtor = async (db: Db, debtor: number): Promise<boolean> =>
  Boolean(await db.row(sql`select from ${tillMappings} where mv_target_key1 = ${debtor} limit 1`))
