/*
 * Holds what must happen around the saving of two kinds of records that decide on access. For a
 * grant, the work follows the write: it is audited, a right that was taken away is remembered with
 * its role, and `finishGrants` comes last. For a field that is to be left out, a check precedes
 * the write and the company's sessions are forgotten after it.
 */
import type { Call, Row } from '../../core/call.ts'
import { badRequest } from '../../core/appError.ts'
import { tableNamed } from '../../../common/dictionary/dictionary.ts'
import { roleRouteMap } from '../../../common/dictionary/system/roleMaps.ts'
import type { Table } from '../../../common/dictionary/table.ts'
import { activeFlagOf, deleteFlagOf, displayOf, orderOf } from '../../database/schema.ts'
import { sql } from '../../database/sql.ts'
import { audit, type Business, type Changed } from '../../entities/audit.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { finishGrants } from './changeGrants.ts'
import { keepFormerRights, type Right } from './formerRights.ts'
import { forgetSessions } from './sessions.ts'

/** Grants that administrators write one by one, such as read-only ones. */
export const grantRule: SavingRule = {
  async follow(call, after, before) {
    // Without `after` the grant was deleted, without `before` it is new.
    const business = !after ? 'Delete' : before ? 'Modify' : 'Insert'
    const [former, now] = [before, after].map((grant) => words.get(grant?.role_permission))
    // Compares and records the words of the permissions, not their stored values, so the audit can
    // be read without knowing the codes.
    const changed: Changed[] = business === 'Modify' && former !== now ? [['role_permission', former!, now!]] : []
    await auditGrant(call, business, (after ?? before)!, changed)
    // Only a deletion takes the screen away. `readFormerRights` later reads what is kept here to
    // give it back.
    if (!after) await keepFormerRights(call.db, before!.role_no as number, [before as unknown as Right])
    await finishGrants(call)
  },
}

/** What a grant's permission is called. */
const words = new Map<unknown, string>(roleRouteMap.columns.role_permission!.choices)

async function auditGrant(call: Call, business: Business, { role_no, route_no }: Row, fields: Changed[]) {
  // Reads the role and the route, not the grant, so it also finds the text after the grant has
  // been deleted.
  const named = await call.db.row<{ text: string }>(sql`
    select concat(role_name1, ' : ', route_path) as text from rolemst, routemst
    where role_no = ${role_no} and route_no = ${route_no}`)
  audit(call, 'RoleRouteMap', business, [
    { key: `${role_no as number}/${route_no as number}`, text: named!.text, fields },
  ])
}

const namesOrSorts = (table: Table) => [
  ...table.key,
  ...displayOf(table),
  orderOf(table),
  activeFlagOf(table),
  deleteFlagOf(table),
]

/** What a record must have, or is found by, can't be left out. */
export const leftOutRule: SavingRule = {
  prepare(_call, { cp_tablename, cp_fieldname }, before) {
    if (before) return
    const table = tableNamed(String(cp_tablename))
    if (!table) throw badRequest('{{fields}} names a record that does not exist.', ['cp_tablename'])
    const field = String(cp_fieldname)
    const column = table.columns[field]
    // Also refuses fields that the table doesn't have, and those by which records are identified,
    // shown, sorted or marked as active or deleted.
    if (!column || column.required || namesOrSorts(table).includes(field))
      throw badRequest('{{fields}} has a value that can not be stored.', ['cp_fieldname'])
  },
  follow(call) {
    forgetSessions(call.db, call.session.company)
  },
}
