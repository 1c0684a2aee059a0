/*
 * Turns a route into an address that opens on stored data. A path without parameters goes back as
 * it stands, unless its report lists documents. For the others a statement is chosen by the path,
 * or built from the entity whose form the page is, and its first row in the company's tables fills
 * the parameters. Columns must therefore bear the names of the parameters that they fill, which is
 * why many are renamed.
 */
import { tableOf } from '../../common/dictionary/dictionary.ts'
import { reportOf } from '../../common/routes/periodReports.ts'
import type { RouteEntry } from '../../common/routes/routes.ts'
import { deleteFlagOf } from '../../service/database/schema.ts'
import type { Company, Demo } from './ownDemo.ts'

/** All that the reports by period ask by, from the newest document of a kind that has it. */
const newestDocument = (kind: 'bill' | 'ord', doc: string) => `
  select hd_store as st_no, st_code, hd_source as srce_no, hd_salesman as slmn_no, hd_customer as dbtr_no,
    hd_customer as dbtor_no, dt_prdcode as prdt_no, dt_prdcode as product, hd_store, hd_source, hd_salesman,
    hd_customer, hd_transno, hd_type1, hd_type2, hd_trandate::text, 1 as view_by,
    extract(hour from hd_sys_add_date at time zone 'Asia/Kuala_Lumpur') as hour,
    extract(week from hd_trandate) as week, extract(isoyear from hd_trandate) as year,
    extract(week from hd_trandate) as week_number, extract(month from hd_trandate) as month,
    extract(month from hd_trandate) as month_number, extract(year from hd_trandate) as year_number
  from ${kind}_header join storemst on st_no = hd_store
  join ${kind}_detail on (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2)
  where hd_doc = '${doc}' and hd_active = 1 and hd_source is not null
    and (hd_type1 = 'AP' or hd_salesman is not null)
  order by ${kind}_header.hd_trandate desc, hd_transno`

/**
 * The party becomes the column's name, so one statement serves debtors and creditors. The report
 * is asked for as of today, but the chart's month is that of the newest earlier bill: on 5 March,
 * with that bill from 20 February, month is 03, day is 05 and chart_month is 2.
 */
const agingMonth = (party: string, doc: string) => `
  select hd_customer as ${party}, to_char(now(), 'YYYY') as year, to_char(now(), 'MM') as month,
    to_char(now(), 'DD') as day, extract(year from hd_trandate) as chart_year,
    extract(month from hd_trandate) as chart_month, false as target_due, 1 as use_document_date
  from bill_header where hd_doc = '${doc}' and hd_trandate < current_date order by hd_trandate desc, hd_transno`

const journal = (side: string) =>
  `select * from middle_ledger_header where hd_type1 = '${side}' and hd_type2 = 'INV' order by hd_transno desc`
/** One on which the walker decides: nobody reads others' requests. */
const request = (types: string) => `
  select aprq_no from approval_request_header join thp_employee on emp_id = aprq_emp_request
  join usermst on user_emp_id = emp_parentid where user_login = 'admin' and aprq_approval_no ${types} order by 1`
/**
 * Whether a product is named tells claims from credit notes. The day is written as the walk types
 * it into the listing's date field and then looks for it in the rows.
 */
const claim = (product: string) => `
  select cm_no as hd_transno, 'AR' as hd_type1, 'CDN' as hd_type2, to_char(cm_date, 'DD/MM/YYYY') as day
  from middle_claim_memo where cm_product_no ${product} order by cm_no desc`

/** Where the keys of an address are found: in the first row of the first statement whose pattern fits. */
const statements: readonly (readonly [RegExp, string])[] = [
  [/^\/Reports\/Order\/|\/SalesOrder\//, newestDocument('ord', 'AR-ORD')],
  [/^\/Reports\/Purchase\//, newestDocument('bill', 'AP-BIL')],
  [/^\/Reports\/(Sales|Product)\/|\/TaxInvoice\//, newestDocument('bill', 'AR-BIL')],
  [/\/DebtorAging\//, agingMonth('debtor', 'AR-BIL')],
  [/\/CreditorAging\//, agingMonth('creditor', 'AP-BIL')],
  [/\/DebtorJournal\//, journal('AR')],
  [/\/CreditorJournal\//, journal('AP')],
  [/\/CashBook\//, `select * from middle_ledger_header where hd_type1 = 'GL' order by hd_transno desc`],
  [/\/ReceiptAcknowledge\//, 'select * from middle_receipt_ack order by ra_no desc'],
  [/\/ClaimMemo\//, claim('is not null')],
  [/\/CreditNote\//, claim('is null')],
  [/\/Leave\//, request('< 10000')],
  [/\/ChangeDate\//, request('= 10000')],
  [/\/TimeAttendanceRequest\//, request('= 10001')],
  [/\/ApproverManagement\//, 'select 1 as approval_grp_no'],
  [/\/ApprovalRequestList\//, 'select * from bill_request_approval order by req_no'],
  [/\/ListOfProducts\//, 'select 0 as grpinv_no, 0 as cate_no, 0 as brnd_no, 0 as modl_no, 0 as color_no'],
  [/\/MobilePOSStoreMapping\//, 'select * from mapping_value order by mv_no'],
  [/\/MobilePOSList\//, `select hd_refno from bill_header where hd_type2 = 'POS' order by hd_transno desc`],
  [
    /\/ClosingReport\//,
    'select tcr_no as no_receipt from pos_cash_reg_start_close where tcr_closetime is not null order by 1 desc',
  ],
  [
    /\/TourSalesReports\//,
    `select tour_date::text as date, tour_agent_no as agency, tour_guide_no as tourguide, hd_store as outlet,
       tour_sticker as sticker
     from tour_registration join tour_sales_mapping using (tour_id)
     join bill_header using (hd_transno, hd_type1, hd_type2) order by tour_id desc, hd_store`,
  ],
  [/\/BroadCastMsg\//, 'select * from broadcast_msg order by msg_id'],
  [/\/RoleAuthorization\//, 'select * from rolemst order by role_no'],
  [/\/ExportTemplate\//, 'select * from tmp_report_header order by trh_no'],
  [/^\/Login\//, `select 'DEMO' as "compCustId"`],
  // The forms are shown before the service is asked, and the refusal of a link is a page too.
  [/Password\/|EmailChange\//, `select 'old' as "resetPasswordToken", 'old' as "secretData", 'old' as "activationKey"`],
]

/** The first record of the entity whose form a page is. */
function firstRecord({ page }: RouteEntry): string {
  // A page whose path ends in BankEntryView, for example, asks for the table of the entity Bank.
  const table = tableOf(/(\w+)EntryView$/.exec(page)?.[1] ?? '')
  if (!table) throw new Error(`Nothing tells where the keys of ${page} are found.`)
  const deleted = deleteFlagOf(table)
  // As text, numbers and dates arrive ready for an address, and PostgreSQL keeps the column's name
  // through the cast. Two keys a and b give "a::text,b::text".
  const keys = table.key.map((key) => `${key}::text`).join()
  // Records flagged as deleted are passed over where the table has such a flag. The order is that
  // of the first key's text, so 10 comes before 9; it serves to pick the same record each time.
  return `select ${keys} from ${table.table} ${deleted ? `where ${deleted} = 0` : ''} order by 1`
}

/** The address at which a route shows stored data, and the record that it was taken from. */
export async function findAddress(demo: Demo, company: Company, route: RouteEntry) {
  const { path, screen } = route
  // The documents behind a figure are asked for by the query.
  const hasQuery = reportOf(screen)?.level === 'documents'
  if (!path.includes(':') && !hasQuery) return { address: path, record: {} }
  // The first pattern that fits wins, so a narrower one has to stand before a wider one that also
  // fits the path. The entity's own table is the last resort.
  const statement = statements.find(([pattern]) => pattern.test(path))?.[1] ?? firstRecord(route)
  // The limit is added here, so a statement in the list must end without a limit or semicolon of
  // its own. An empty result leaves the record undefined.
  const [record] = (await demo.ask(company, `${statement} limit 1`)) as Record<string, string>[]
  // With hd_transno "A/1" and hd_type1 "AR", "/:hd_transno/:hd_type1" becomes "/A%2F1/AR";
  // unencoded, the slash would add a segment to the path.
  const address = path.replace(/:(\w+)/g, (_, key: string) => {
    // No row and no such column both end here. The walk calls this outside its second try, so the
    // error fails the whole stretch instead of being listed as a fault.
    if (record?.[key] === undefined) throw new Error(`The demo has no ${key} for ${path}.`)
    return encodeURIComponent(record[key])
  })
  // A report of documents gets the whole row as its query, including columns that have already
  // filled the path. The walk later compares this address, query and all, with the one on screen.
  return { address: hasQuery ? `${address}?${new URLSearchParams(record).toString()}` : address, record: record! }
}
