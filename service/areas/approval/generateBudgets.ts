/*
 * Works out from the leave schemes how many days employees get for a period and writes them as
 * budgets. Its queries share one set of lists: what is granted, which budget of that very period
 * exists, which others overlap it and what is wanted in the end. Budgets that must stay as they
 * are get reported, the rest are updated or added in one statement that also logs the change in
 * days. Then it looks for people who got nothing for lack of data or who become entitled later in
 * the period. mendOlderBudgets fills budget_generated in older rows, so that they don't pass for
 * ones set by hand.
 */
import type { ActionInput } from '../../../common/actions/action.ts'
import type {
  ExtendedApprovalBudget,
  KeptBudget,
  LaterGrant,
  OverlappingBudget,
} from '../../../common/actions/approval/approvalBudget.ts'
import { badRequest } from '../../core/appError.ts'
import type { Call } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { name, raw, sql } from '../../database/sql.ts'
import { allOf } from '../../entities/conditions.ts'
import { hasLeft } from '../../entities/hasLeft.ts'
import { auditGeneration, type Renewed } from './auditBudgets.ts'
import { displayNames } from './displayNames.ts'

type Generation = ActionInput<typeof ExtendedApprovalBudget.generateAdj>

/**
 * Gives employees what their leave scheme grants on their day of service at the period's start. A budget of the same
 * period is set anew and keeps its used days, unless its days were set by hand, it was switched off or more are used than
 * are granted now. Whoever has none of that period, but another one that overlaps it, is left as he is. One without days,
 * as some schemes grant on probation, is none: it would stand in the way of the days that follow.
 */
export async function generateBudgets(call: Call, sent: Generation) {
  const { db, session } = call
  const { dateFrom, dateTo, approval } = sent
  const lists = Object.entries({
    emp_leavescheme: sent.leaveScheme,
    emp_deptid: sent.department,
    emp_id: sent.employee,
  })
  // A list that is left out or empty adds no condition. Department [3] with an empty employee list
  // gives just the condition on emp_deptid.
  const fits = lists.flatMap(([column, list]) => (list?.length ? [sql`${name(column)} = any(${list})`] : []))
  // Both refusals come before the table is locked, so a faulty request holds up nobody. Equal
  // dates pass, as a period of one day.
  if (dateTo < dateFrom) throw badRequest('Date To is before Date From.', ['dateTo'])
  if (!approval.length || !fits.length) throw badRequest('You need to have at least 1 option to proceed!')
  // Two generations at once would each add the budgets that neither finds.
  await db.run(sql`lock table approval_budget in share row exclusive mode`)
  // Whoever has left at the start but not at the end of the period, or leaves midway, still gets
  // his budget: he must be gone on both dates to be passed over.
  const isGone = sql`(${hasLeft(sql`${dateFrom}::date`)} and ${hasLeft(sql`${dateTo}::date`)})`
  const isMeant = sql`emp_active = 1 and emp_sys_delete_flag = 0 and ${allOf(fits)} and not ${isGone}`
  // The day of joining is day 1. For a period from 1 January 2025, joining on that day gives 1 and
  // joining on 1 March gives -58. Without a joining date this is null, and then a pattern matches
  // only if it has neither a first nor a last day.
  const dayOfService = sql`${dateFrom}::date - emp_datejoined + 1`
  // Where several patterns match, the one with the latest first day wins, and one without a first
  // day comes last. As for is_kept: a budget generated with 10 days, set to 12 by hand and now
  // granted 15 is kept, because 15 differs from 12 and 12 from 10. Had it still been 10, it would
  // become 15. The coalesce calls turn the nulls of a missing budget into false, so that it counts
  // as one to add.
  const found = sql`granted as (
      select distinct on (emp_id, approval_no) emp_id, approval_no, lspt_adjustment as days
      from thp_employee join thp_leave_pattern_adjustment on lshd_id = emp_leavescheme
      where lspt_sys_delete_flag = 0 and ${isMeant}
        and approval_no in (select approval_no from approvalmst where approval_no = any(${approval}) and approval_flag = 1)
        and (lspt_adj_day_from is null or lspt_adj_day_from <= ${dayOfService})
        and (lspt_adj_day_to is null or lspt_adj_day_to >= ${dayOfService})
      order by emp_id, approval_no, lspt_adj_day_from desc nulls last, lspt_id desc
    ), known as (
      select distinct on (budget_emp_no, budget_approval_no)
        budget_no, budget_emp_no as emp_id, budget_approval_no as approval_no, budget_number as days_before,
        budget_generated, budget_used, budget_flag
      from approval_budget where budget_start_date = ${dateFrom} and budget_end_date = ${dateTo}
        and budget_sys_delete_flag = 0
      order by budget_emp_no, budget_approval_no, budget_flag desc, budget_no
    ), overlapping as (
      select budget.* from granted left join known using (emp_id, approval_no)
        join approval_budget budget on budget_emp_no = emp_id and budget_approval_no = approval_no
      where known.budget_no is null and budget_start_date <= ${dateTo} and budget_end_date >= ${dateFrom}
        and budget_number > 0 and budget.budget_flag = 1 and budget_sys_delete_flag = 0
    ), wanted as (
      select *, coalesce(budget_flag = 0, false) or coalesce(days < budget_used, false) or
        coalesce(days <> days_before and days_before is distinct from budget_generated, false) as is_kept
      from granted left join known using (emp_id, approval_no)
      where (emp_id, approval_no) not in (select budget_emp_no, budget_approval_no from overlapping)
    )`
  const overlapping = await db.rows<OverlappingBudget>(sql`with ${found}
    select ${displayNames}, budget_start_date, budget_end_date
    from overlapping order by emp_display_name, approval_display_name, budget_start_date`)
  // In wanted the employee and leave type go by other names, so displayNames finds its columns in
  // budget alone. budget_used and budget_flag are in both and need the prefix.
  const kept = await db.rows<KeptBudget>(sql`with ${found}
    select ${displayNames}, budget_number, budget.budget_used, budget.budget_flag, days as granted
    from wanted join approval_budget budget using (budget_no) where is_kept
    order by emp_display_name, approval_display_name`)
  // renewed and added must return the same columns in the same order, since union all pairs them
  // by position. A budget of 10 days with 4 used that is now granted 12 gets a balance of 8 and
  // logs a change of 2. A new one has no former number and logs all its days. logged runs though
  // nothing reads from it, as Postgres carries out data-modifying parts of a with in any case.
  const renewed = await db.rows<Renewed>(sql`with ${found}, renewed as (
      update approval_budget budget set budget_number = days, budget_balance = days - budget.budget_used,
        budget_generated = days, budget_sys_last_mod_date = now(), budget_sys_last_mod_user = ${session.userNo}
      from wanted where wanted.budget_no = budget.budget_no and not is_kept
      returning budget.*, days_before as former, days - days_before as change
    ), added as (
      insert into approval_budget (budget_emp_no, budget_approval_no, budget_start_date, budget_end_date, budget_number,
        budget_generated, budget_used, budget_balance, budget_flag, budget_sys_last_mod_date, budget_sys_last_mod_user)
      select emp_id, approval_no, ${dateFrom}, ${dateTo}, days, days, 0, days, 1, now(), ${session.userNo}
      from wanted where budget_no is null and days > 0
      returning *, null::numeric as former, budget_number as change
    ), saved as (
      select * from renewed union all select * from added
    ), logged as (
      insert into approval_budget_log
        (budget_no, budget_log_change, budget_log_balance, budget_log_sys_add_date, budget_log_sys_add_user)
      select budget_no, change, budget_balance, now(), ${session.userNo} from saved where change <> 0
    )
    select ${displayNames}, budget_number, budget_used, budget_balance, former
    from saved order by emp_display_name, approval_display_name`)
  // A grant of even one type, be it of zero days, is enough not to be named here.
  const isLeftOut = sql`${isMeant} and emp_id not in (select emp_id from granted)`
  const incomplete = await db.rows<{ name: string }>(sql`with ${found}
    select ${employeeTitle} from thp_employee
    where (emp_leavescheme is null or emp_datejoined is null) and ${isLeftOut} order by emp_code`)
  // Another type may be granted whatever the service, and he still lacks this one. Who is on probation has begun before.
  const firstDay = sql`greatest(lspt_adj_day_from, 1)`
  // Takes patterns that begin after the period's start but by its end. For the year 2025, joining
  // on 1 March and a first day of 91, the number lies between -58 and 306, and 90 days after 1
  // March is 30 May. greatest ignores null, so a pattern without a first day begins on day 1.
  const beginning = await db.rows<LaterGrant>(sql`with ${found}
    select ${employeeTitle}, approval_code || ' : ' || approval_name1 as approval_display_name,
      min(emp_datejoined + ${firstDay} - 1) as entitled_from
    from thp_employee join thp_leave_pattern_adjustment on lshd_id = emp_leavescheme
      join approvalmst using (approval_no)
    where ${firstDay} > ${dayOfService} and ${firstDay} <= ${dateTo}::date - emp_datejoined + 1 and ${isMeant}
      and approval_no = any(${approval}) and approval_flag = 1 and lspt_sys_delete_flag = 0
      and (emp_id, approval_no) not in (select emp_id, approval_no from granted where days > 0) and lspt_adjustment > 0
      and not exists (select from approval_budget where budget_emp_no = emp_id and budget_approval_no = approval_no
        and budget_number > 0 and budget_start_date <= ${dateTo} and budget_end_date >= ${dateFrom}
        and budget_sys_delete_flag = 0)
    group by emp_code, name, approval_display_name order by emp_code, approval_display_name`)
  auditGeneration(call, dateFrom, dateTo, renewed)
  // former serves to find the lowered budgets and is taken out of data. It is null for a budget
  // just added, which therefore can't count as lowered.
  return {
    data: renewed.map(({ former: _former, ...budget }) => budget),
    lowered: renewed.flatMap(({ former, ...budget }) =>
      former !== null && budget.budget_number < former ? { ...budget, former } : [],
    ),
    kept,
    overlapping,
    incomplete: incomplete.map(({ name }) => name),
    beginning,
  }
}

const employeeTitle = raw(`concat_ws(' ', emp_code, ':', emp_firstname, emp_lastname) as name`)

/** Older versions didn't tell the days that somebody has set from generated ones; their log does. */
export const mendOlderBudgets = (db: Db): Promise<unknown> =>
  db.run(sql`update approval_budget set budget_generated = budget_number
    where budget_generated is null and not exists (
      select from audit_header where module = 'ApprovalBudget' and id_no = budget_no::text
        and (business = 'Insert' or remark ~ '\\mbudget_number\\M'))`)
