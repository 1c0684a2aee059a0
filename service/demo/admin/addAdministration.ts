import { plan } from '../../../common/actions/admin/billing.ts'
import { product, thisMonth, updateBills } from '../../areas/admin/bills.ts'
import { templateHandlers } from '../../areas/admin/templateHandlers.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'

/** A year of bills, some weeks of audit rows and a copied template. `isBehind`: there is work for the administrator. */
export async function addAdministration(call: Call, isBehind: boolean): Promise<void> {
  await addBills(call, isBehind ? 3 : 0)
  await addAuditRows(call)
  await copyTemplate(call)
  if (isBehind)
    await call.db.run(sql`update usermst set user_device = 'demo-phone-at-the-limit', user_hphone = '+60125550132',
      user_device_name = 'Phone of Kavitha', user_device_changed = 3 where user_login = 'accounts'`)
}

async function addBills(call: Call, unpaidMonths: number) {
  const month = thisMonth(call)
  // The bill that has come with the users gets its number after those of the past.
  await call.db.run(sql`truncate company_payments restart identity`)
  await call.db.run(sql`insert into company_payments
      (cpm_created_date, cpm_prdcode, cpm_prdname, cpm_unit, cpm_price_per_unit, cpm_final_price, cpm_paid)
    select ${month}::date - (12 - place) * interval '1 month', ${product.cpm_prdcode}, ${product.cpm_prdname},
      units, ${plan.pricePerUser}::numeric, units * ${plan.pricePerUser}::numeric, 0
    from unnest(array[1, 1, 1, 2, 2, 4, 4, 2, 2, 3, 2]) with ordinality months (units, place) order by place`)
  await updateBills(call)
  await call.db.run(sql`with paid as (
      update company_payments set cpm_paid = cpm_final_price, cpm_payment_status = 1,
        cpm_payment_date = least(cpm_created_date + 6, ${month})
      where cpm_created_date <= ${month}::date - ${unpaidMonths} * interval '1 month' returning *)
    insert into company_payment_histories (cpmh_reference, cpmh_amount, cpmh_sys_add_date)
    select 'demo-' || cpm_no, cpm_final_price, cpm_payment_date from paid order by cpm_no`)
}

async function addAuditRows({ db }: Call) {
  await db.run(sql`insert into audit_header (id_no, user_id, ah_time, business, remark, module)
    select key, who, now() - (row_number() over (order by md5(module || key))) * interval '13 hours 7 minutes',
      'Modify', text || ' (' || field || ')', module
    from (
      (select 'Employee' as module, emp_id::text as key, emp_code || ' : ' || emp_firstname as text,
        'emp_cellphone' as field, '192.0.2.18:hr' as who from thp_employee order by emp_id limit 30)
      union all (select 'Store', st_no::text, st_code || ' : ' || st_name1, 'st_tel', '192.0.2.10:admin' from storemst)
      union all (select 'Department', dept_id::text, dept_code || ' : ' || dept_deptname, 'dept_deptname',
        '192.0.2.18:hr' from thp_department)
      union all (select 'User', user_no::text, user_login || ' : ' || user_login_name, 'user_login_name',
        '192.0.2.10:admin' from usermst)) records`)
}

async function copyTemplate(call: Call) {
  const master = (await call.db.row<{ trh_no: number }>(sql`select trh_no from tmp_report_header where trm_no = 1`))!
  const columns = [
    ['prdt_code', 'Item'],
    ['prdt_name1', 'Description'],
    ['st_code', 'Store'],
    ['prdt_bal', 'On Hand'],
    ['availability', 'Availability', 0],
    ['so_qty', 'On Sales Orders', 0],
  ] as const
  await templateHandlers.createTemplateWithDetails(call, {
    header: { trh_no: master.trh_no, trh_name: 'Stock Take' },
    details: columns.map(([trdt_field_name, trdt_display_name, trdt_active]) => ({
      trdt_field_name,
      trdt_display_name,
      trdt_active,
    })),
  })
}
