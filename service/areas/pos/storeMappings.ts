/*
 * Keeps and lists the mappings that tell a store's till which debtor its bills go to and which
 * account takes the money. In a row of mapping_value, mv_source_key1 is the store, mv_target_key1
 * the debtor and mv_target_key2 the account. saveMapping does its checks and its write under one
 * table lock, and listMappings shows the names in place of these keys.
 */
import type { ActionInput } from '../../../common/actions/action.ts'
import type { PosCashReg } from '../../../common/actions/pos/posCashReg.ts'
import type { PosSaveBill } from '../../../common/actions/pos/posSaveBill.ts'
import { tableOf } from '../../../common/dictionary/dictionary.ts'
import { AppError, badRequest, notFound } from '../../core/appError.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { change, insert } from '../../entities/save.ts'
import { tillMappings } from '../sales/tillMappings.ts'

/** The accounts that can take a till's money. */
export const isMoneyAccount = sql`acct_type in (2, 3)`

/** Stores a new mapping, or changes the one with this number. A store has one at most. */
export async function saveMapping(
  call: Call,
  { store_no, debtor_no, account_no }: ActionInput<typeof PosCashReg.storeMapDebtorCreate>,
  mv_no?: number,
): Promise<object[]> {
  const { db } = call
  // This mode lets others read but makes writers wait. Without it two requests for one store could
  // both find no mapping and both insert one.
  await db.run(sql`lock table mapping_value in exclusive mode`)
  const known = await db.rows<{ mv_no: number; mv_source_key1: number }>(
    sql`select mv_no, mv_source_key1 from ${tillMappings}`,
  )
  if (mv_no !== undefined && !known.some((one) => one.mv_no === mv_no)) throw notFound()
  // A mapping may keep its own store, so it is left out of the search. For a new one mv_no is
  // undefined, which equals no stored number, so any mapping of the store counts.
  if (known.some((one) => one.mv_source_key1 === store_no && one.mv_no !== mv_no))
    throw new AppError(409, 'duplicate', 'This store has a mapping already.')
  // The account's type is checked here too, since the number need not come from the list that
  // getBankAccCode offers.
  if (!(await db.row(sql`select from accountmst where acct_no = ${account_no} and ${isMoneyAccount}`)))
    throw badRequest('You need to have Bank Account selected to proceed!', ['account_no'])
  const table = tableOf('MappingValue')!
  const values = { mv_source_key1: store_no, mv_target_key1: debtor_no, mv_target_key2: account_no }
  return [await (mv_no === undefined ? insert(call, table, values) : change(call, table, { mv_no }, values))]
}

/** The mappings that fit what is asked, the newest first. */
export async function listMappings(
  { db }: Call,
  { mv_no, mv_source_key1, mv_target_key1 }: ActionInput<typeof PosSaveBill.GetStoreMapping>,
) {
  // A filter that is null falls back to the column itself and so lets every row pass. The inner
  // joins leave out a mapping whose store, debtor or account is missing.
  const data = await db.rows<never>(sql`
    select mv_no, st_no, dbtr_no, acct_no, st_code || ' : ' || st_name1 as mv_source_key1,
      dbtr_code || ' : ' || dbtr_name1 as mv_target_key1, acct_code || ' : ' || acct_name1 as mv_target_key2
    from ${tillMappings} join storemst on st_no = mv_source_key1 join debtormst on dbtr_no = mv_target_key1
    join accountmst on acct_no = mv_target_key2
    where mv_no = coalesce(${mv_no}, mv_no) and st_no = coalesce(${mv_source_key1}, st_no)
      and dbtr_no = coalesce(${mv_target_key1}, dbtr_no)
    order by mv_no desc`)
  return { data }
}
