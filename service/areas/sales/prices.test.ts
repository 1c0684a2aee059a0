/*
 * Drives the product, unit, debtor, salesman and tax group forms through HTTP and checks what a
 * save does to prices, stock counts, notices and questions. All tests share one service, started
 * before the first and closed after the last, and each adds its own products and debtors, so
 * figures don't mix. Where a case needs a state that the service would not store itself, SQL
 * plants it. Settings such as repacking hold for the whole shop, so a test that turns one on turns
 * it off again. Steps within a test build on each other and can't be reordered.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Row } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { openOldCompany } from '../../testing/openOldCompany.ts'
import { lineOf, openShop } from '../../testing/openShop.ts'
import { openTestService, type TestService } from '../../testing/openTestService.ts'

let tested: TestService
beforeAll(async () => {
  tested = await openTestService()
})
afterAll(() => tested.close())

/**
 * Writes each selling unit as its name and price, so a whole list compares at a glance. Prices go
 * through String, so a number such as 42.80 reads "CTN 42.8".
 */
const unitsOf = ({ Repacks }: Row) =>
  (Repacks as Row[]).map(({ repk_unit, repk_price }) => `${String(repk_unit)} ${String(repk_price)}`)

test("A new price of a product is also that of its own unit among its selling units, and no other's", async () => {
  const admin = await tested.signIn('admin')
  const product = await openShop(tested).addProduct({ prdt_price: 8.2, carton: 95 })
  const change = async (values: Row) => {
    // The status is checked first, as a refused save would otherwise pass for one that left the
    // prices alone.
    expect((await admin.put(`/api/Product/${product}`, values)).status).toBe(200)
    return unitsOf((await admin.get(`/api/Product/WithTaxGroup/${product}`)).body)
  }
  // The PCS row bears the product's own unit, so it becomes 8.9 × 1. The carton is neither that
  // unit nor a part of it, and stays at 95.
  expect(await change({ prdt_price: 8.9 })).toEqual(['PCS 8.9', 'CTN 95'])
  // What was agreed for the unit since stays until the next price.
  await openShop(tested).rows(sql`update repackmst set repk_price = 8.85 where repk_product_no = ${product}
    and repk_unit = 'PCS'`)
  // Only the name differs here, so the rule finds the price equal before and after and never
  // touches the units. Were it to run at every save, the agreed 8.85 would fall back to 8.9.
  expect(await change({ prdt_name1: 'Green Tea' })).toEqual(['PCS 8.85', 'CTN 95'])
})

test('A new price of a kilo is also that of its grams, unless these have a price of their own', async () => {
  const admin = await tested.signIn('admin')
  const shop = openShop(tested)
  const repk_product_no = await shop.addProduct({ prdt_unit: 'KG', prdt_price: 5.35 })
  const units = [
    { repk_unit: 'G', repk_qty: 0.001, repk_price: 0.00535 },
    // Rounded, as older versions took it.
    { repk_unit: 'GRAM', repk_qty: 0.001, repk_price: 0.0054 },
    { repk_unit: 'SEED', repk_qty: 0.002, repk_price: 0.035 },
    { repk_unit: 'CRATE', repk_qty: 8, repk_price: 42.8 },
  ]
  for (const unit of units) expect((await admin.put('/api/Repack/', { repk_product_no, ...unit })).status).toBe(200)
  // The notice about units that keep their price is given just while repacking is on.
  await shop.set({ repacking: 1 })
  // Two changes in a row show that the grams still count as following after the first: the second
  // compares them with 4.85, no longer with 5.35.
  for (const [prdt_price, ofGram] of [
    [4.85, 0.00485],
    [6.1, 0.0061],
  ]) {
    const { notice } = (await admin.put(`/api/Product/${repk_product_no}`, { prdt_price })).body
    // The grams are absent because they have moved along. The notice shows at least two decimals
    // but keeps a third where there is one.
    expect(notice).toMatchObject([{ values: { units: 'SEED 0.035, CRATE 42.80' } }])
    const { body } = await admin.get(`/api/Product/WithTaxGroup/${repk_product_no}`)
    expect(unitsOf(body)).toEqual([`G ${ofGram}`, `GRAM ${ofGram}`, 'SEED 0.035', 'CRATE 42.8'])
  }
  await shop.set({ repacking: 0 })
})

// The rule recognises a following gram by the price before the save. Had the request still taken
// 38 for that, the gram at 0.036 would be 0.002 off its share of 0.038 and look like a price of
// its own.
test('The grams follow their kilo also where a colleague changes its price at the same moment', async () => {
  const admin = await tested.signIn('admin')
  const repk_product_no = await openShop(tested).addProduct({ prdt_unit: 'KG', prdt_price: 38 })
  await admin.put('/api/Repack/', { repk_product_no, repk_unit: 'G', repk_qty: 0.001, repk_price: 0.038 })
  const { companies, database } = tested.service
  // Finds sessions of this database that wait for a lock, which is how the test knows that the
  // request has run into the colleague's open transaction.
  const waiting = sql`select from pg_stat_activity where datname = current_database() and wait_event_type = 'Lock'`
  // The promise comes back inside an array on purpose. Returned bare, the async function would
  // wait for it before the transaction could commit, while the request waits for that very commit,
  // and neither would ever end.
  const [saving] = await database.transaction(companies.list('DEMO')[0]!.schema, async (db) => {
    await db.run(sql`update productmst set prdt_price = 36 where prdt_no = ${repk_product_no}`)
    await db.run(sql`update repackmst set repk_price = 0.036 where repk_product_no = ${repk_product_no}`)
    const change = admin.put(`/api/Product/${repk_product_no}`, { prdt_price: 42.35 })
    // Without this wait the transaction might commit before the request reaches the locked rows,
    // and the test would pass without any collision.
    await expect.poll(() => database.rows(waiting)).not.toEqual([])
    return [change]
  })
  // By now the colleague's 36 and 0.036 are committed, so the request can go on and finish.
  expect((await saving!).status).toBe(200)
  const { body } = await admin.get(`/api/Product/WithTaxGroup/${repk_product_no}`)
  expect(unitsOf(body)).toEqual(['G 0.04235'])
})

test('Programs are answered what a debtor pays: the agreed price, else that of his category, else the list price', async () => {
  const admin = await tested.signIn('admin')
  const shop = openShop(tested)
  const [debtor, product] = [
    await shop.addDebtor({ dbtr_price_category: 2 }),
    await shop.addProduct({ prdt_price: 8.25 }),
  ]
  const price = { ppc_category_no: 2, ppc_product_no: product }
  // Asks anew at each step, with the debtor in the path, so the same product shows which price
  // wins after each change.
  const costs = async () => (await admin.get(`/api/Product/WithTaxGroup/${product}/${debtor}`)).body.prdt_price
  expect((await admin.put('/api/ProductPriceCategorymst', { ...price, ppc_price: 7.95 })).status).toBe(200)
  expect(await costs()).toBe(7.95)
  // As imports leave what is empty.
  await admin.put(`/api/ProductPriceCategorymst/2/${product}`, { ppc_price: 0 })
  // A category price of zero counts as none, so the list price of 8.25 holds again instead of the
  // goods being free.
  expect(await costs()).toBe(8.25)
  // That of the product's own form.
  await admin.put(`/api/Product/${product}`, { prdt_price_A: 7.5 })
  expect(await costs()).toBe(7.5)
  // Agreed as 96.50 for a carton of twelve.
  await admin.put('/api/CustPreplanmst', { pre_debtor_no: debtor, pre_product_no: product, pre_price: 8.0416666667 })
  // All ten decimals must come back: 12 × 8.0416666667 gives 96.50, whereas 12 × 8.04 would give
  // 96.48.
  expect(await costs()).toBe(8.0416666667)
  // By the list price they know whether a larger unit is cheaper by a price of its own.
  expect((await admin.get(`/api/Product/WithTaxGroup/${product}/${debtor}`)).body.prdt_list_price).toBe(8.25)
})

test('A new own unit takes that of the single piece along, and can be none of the larger ones', async () => {
  const admin = await tested.signIn('admin')
  const product = await openShop(tested).addProduct({ carton: 95, stock: 480 })
  const change = (values: Row) => admin.put(`/api/Product/${product}`, values)
  const recounted = async (unit: string) =>
    (await admin.get(`/api/Product/Recounted/${product}?prdt_unit=${unit}`)).body
  // BOX is a new name, so the 480 pieces would be counted in it. The other two answer 0: "pcs" is
  // the present unit in other letters, and "ctn" is a larger selling unit, which the save refuses.
  expect(await Promise.all(['BOX', 'pcs', 'ctn'].map(recounted))).toEqual([{ stock: 480 }, { stock: 0 }, { stock: 0 }])
  expect((await change({ prdt_unit: 'ctn' })).body).toMatchObject({ code: 400, fields: ['prdt_unit'] })
  // Unit and price change in one save, so order matters in the rule: it renames the PCS row to BOX
  // before it sets prices. The other way round, no row would be called BOX yet and the piece would
  // keep its old price.
  expect((await change({ prdt_unit: 'BOX', prdt_price: 9 })).status).toBe(200)
  const { body } = await admin.get(`/api/Product/WithTaxGroup/${product}`)
  expect([body.prdt_unit, unitsOf(body)]).toEqual(['BOX', ['BOX 9', 'CTN 95']])
})

test('No barcode is the code of another product on sale, in one list of new ones neither', async () => {
  const admin = await tested.signIn('admin')
  const product = (prdt_code: string, prdt_barcode?: string) => ({
    prdt_code,
    prdt_barcode,
    prdt_name1: 'Rice',
    prdt_unit: 'BAG',
    prdt_price: 20.05,
  })
  const add = (...products: Row[]) => admin.put('/api/BulkCreate/Product', products)
  // Its own code and barcode may be alike, since the check looks at other products.
  const first = (await add(product('8850001', '8850001'))).body[0].prdt_no
  const faultOf = async (answer: ReturnType<typeof add>) => (await answer).body.fields
  // Records count from zero, so both faults lie in the second one. In the first list its barcode
  // is the code of the stored product; in the second, "m-3" and "M-3" clash although their case
  // differs.
  expect([
    await faultOf(add(product('M-1'), product('M-2', '8850001'))),
    await faultOf(add(product('M-1', 'm-3'), product('M-3'))),
  ]).toEqual([['records.1.prdt_barcode'], ['records.1.prdt_code']])

  // Once the first is no longer sold, its code leads to the second, until somebody wants to sell both.
  const change = (no: number, values: Row) => admin.put(`/api/Product/${no}`, values)
  // A product that is off sale blocks no one. Its barcode is emptied too, so that its code alone
  // can clash later.
  await change(first, { prdt_active: 0, prdt_barcode: null })
  const [second] = (await add(product('M-2', '8850001'))).body
  // Neither code nor barcode is changed here, but putting a product on sale again checks both as
  // if they were new.
  expect(await faultOf(change(first, { prdt_active: 1 }))).toEqual(['prdt_code'])
  await change(second.prdt_no, { prdt_barcode: null })
  expect((await change(first, { prdt_active: 1 })).status).toBe(200)
  expect(await faultOf(change(second.prdt_no, { prdt_barcode: '8850001' }))).toEqual(['prdt_barcode'])

  // Two that an older version has taken can each be changed otherwise.
  await openShop(tested).rows(sql`update productmst set prdt_barcode = '8850001' where prdt_no = ${second.prdt_no}`)
  // Each save checks just the field that it changes. The first gets another barcode while its code
  // still clashes, and below the second gets another code while its barcode still does.
  expect((await change(first, { prdt_barcode: 'OWN-1' })).status).toBe(200)
  expect((await change(second.prdt_no, { prdt_code: 'M-4', prdt_price: 21 })).status).toBe(200)
})

test('A price that was changed in the last version reaches its selling unit with the update, and no other price', async () => {
  // All parts of this statement see the tables as they were before it. So the lowering to 3 misses
  // the PCS row that is inserted beside it, which starts at 8.2.
  const old = await openOldCompany(
    tested,
    sql`with logged as (
        insert into company_900.audit_header (id_no, user_id, ah_time, business, remark, module) values
          ('1', 'x:admin', '2026-12-01', 'Modify', 'RICE (prdt_price, prdt_name1)', 'Product'),
          ('2', 'x:admin', '2026-12-01', 'Modify', 'TEA (prdt_price_A)', 'Product')),
      lowered as (update company_900.repackmst set repk_price = 3 where repk_unit = 'PCS')
      insert into company_900.repackmst (repk_product_no, repk_unit, repk_qty, repk_price, repk_sys_last_mod_date)
      values (1, 'PCS', 1, 8.2, '2026-11-01'), (1, 'BOX', 12, 90, '2026-11-01')`,
  )
  const units = await old.rows(sql`select repk_unit, repk_price from repackmst order by repk_product_no, repk_qty`)
  // The first product's PCS rises to its list price, as the log names prdt_price later than the
  // unit's last change. The second product's stays at 3: its entry names prdt_price_A, which the
  // search for the whole word doesn't match. BOX and CTN are no own units and are left alone.
  expect(unitsOf({ Repacks: units })).toEqual(['PCS 10', 'BOX 90', 'PCS 3', 'CTN 36'])
  // Nobody learns of it from his customers.
  const admin = await old.signIn('admin')
  const logged = (await admin.post('/api/AuditHeader', { module: 'Repack' })).body.data.rows
  const told = logged.filter(({ user_id }: Row) => user_id === 'update:service').map(({ remark }: Row) => remark)
  expect(told).toEqual(['TEA : Green Tea : PCS (repk_price: 8.20 → 10.00)'])
  const news = (await admin.get('/api/NotificationEvent/')).body.data.filter((row: Row) =>
    String(row.noti_goto).endsWith('AuditLogs'),
  )
  expect(news).toHaveLength(1)
  // The figures are stored as JSON text, and the count is that of the prices mended, here the one
  // PCS.
  expect(JSON.parse(news[0].noti_figures)).toEqual({ count: 1 })
  expect((await (await old.signIn('bala')).get('/api/NotificationEvent/')).body.data).not.toContainEqual(
    expect.objectContaining({ noti_type: 'Update' }),
  )
})

test('Another own unit counts anew what is ordered, also while there is nothing in stock', async () => {
  const admin = await tested.signIn('admin')
  const product = await openShop(tested).addProduct({ stock: 0, prdt_unit: 'CTN' })
  const recounted = async () => (await admin.get(`/api/Product/Recounted/${product}?prdt_unit=PCS`)).body.stock
  // With neither stock nor orders the sum in the database is null, which has to be answered as 0.
  expect(await recounted()).toBe(0)
  const order = { hd_doc: 'AP-ORD', hd_type1: 'AP', hd_type2: 'PO', hd_customer: 1, hd_store: 1 }
  const details = [{ dt_prdcode: product, dt_qty: 2.5, dt_price: 90.05 }]
  const sent = [{ ...order, hd_trandate: '2026-12-20', details }]
  expect((await admin.put('/api/BulkCreate/OrderHeader', sent)).status).toBe(200)
  // A stock of 0 gives way to what is still to be delivered, so the form can ask how the 2.5 are
  // meant in the new unit.
  expect(await recounted()).toBe(2.5)
})

test('Whoever changes the price of a piece hears what its cartons still cost, where they are sold', async () => {
  const admin = await tested.signIn('admin')
  const shop = openShop(tested)
  const product = await shop.addProduct({ carton: 1100.5 })
  const told = async (values: Row) => (await admin.put(`/api/Product/${product}`, values)).body.notice
  await shop.set({ repacking: 1 })
  expect(await told({ prdt_price: 12.05 })).toMatchObject([{ values: { units: 'CTN 1,100.50' } }])
  // The same price sent again is no change, so nothing is told although the carton still costs
  // what it did.
  expect(await told({ prdt_price: 12.05, prdt_name1: 'Black Tea' })).toBeUndefined()
  await shop.set({ repacking: 0 })
  expect(await told({ prdt_price: 13 })).toBeUndefined()
})

test('Whoever switches off a product or a debtor hears what is ordered, as nobody can invoice it any more', async () => {
  const admin = await tested.signIn('admin')
  const shop = openShop(tested)
  const [debtor, product] = [await shop.addDebtor({ dbtr_term: 1 }), await shop.addProduct()]
  const told = async (path: string, values: Row) => (await admin.put(`/api/${path}`, values)).body.notice
  const off = () => told(`Product/${product}`, { prdt_active: 0 })
  expect(await off()).toBeUndefined()
  // Put on sale again, since the notice comes with the switch from active to inactive and not with
  // a save of a product that is already off.
  await told(`Product/${product}`, { prdt_active: 1 })
  const ordHeader = { hd_type2: 'SO', hd_customer: debtor, hd_trandate: '2026-12-20' }
  const ordDetail = [lineOf(product, 7.5, 10)]
  expect((await admin.put('/api/OrderHeader/SalesOrder/Create', { ordHeader, ordDetail })).status).toBe(200)
  expect(await off()).toMatchObject([{ values: { quantity: 7.5, unit: 'PCS' } }])
  // The product is still off and 7.5 are still ordered, but this save doesn't switch it.
  expect(await told(`Product/${product}`, { prdt_name1: 'Old Tea' })).toBeUndefined()
  expect(await told(`Debtor/${debtor}`, { dbtr_acc_active: 0 })).toMatchObject([{ values: { count: 1 } }])
  expect(await told(`Debtor/${debtor}`, { dbtr_name1: 'Gaharu' })).toBeUndefined()
})

test('Whoever types something new over a product or debtor is asked whether it is still the same', async () => {
  const admin = await tested.signIn('admin')
  const shop = openShop(tested)
  const [product, debtor] = [await shop.addProduct(), await shop.addDebtor({ dbtr_term: 1 })]
  const red = { prdt_code: 'ZHORN-1', prdt_name1: 'Servo horn red', prdt_unit: 'PCS', prdt_price: 20 }
  const unsold = (await admin.put('/api/Product/', red)).body.prdt_no
  await admin.put('/api/OrderHeader/SalesOrder/Create', {
    ordHeader: { hd_type2: 'SO', hd_customer: debtor, hd_trandate: '2026-03-02' },
    ordDetail: [lineOf(product, 1, 10)],
  })
  // A question comes back in place of a save. Sending the same change again with its answer in the
  // address lets it through.
  const rename = async (path: string, changed: Row, answer = '') =>
    (await admin.put(`/api/${path}?answers=${answer}`, changed)).body.question
  const bear = { prdt_code: 'ZBEAR-27', prdt_name1: 'Bear 2027' }
  expect(await rename(`Product/${product}`, bear)).toBe('isSame')
  expect(await rename(`Debtor/${debtor}`, { dbtr_code: 'ZNEXT', dbtr_name1: 'Next door' })).toBe('isSame')
  // Until the question is answered nothing is stored, so the steps below still start from the old
  // code and name.
  expect((await admin.get(`/api/Product/${product}`)).body).not.toMatchObject(bear)
  // The next copy is called as the one before.
  expect(await rename(`Product/${product}`, { prdt_code: 'ZCOPY-2', prdt_price: 64.95 })).toBe('isSame')
  const photo = (bytes: string) => ({ prdt_picture: `data:image/jpeg;base64,${bytes}` })
  // Stores a first picture, so that the next one replaces something. A picture alone raises no
  // question, but together with another code it does.
  expect(await rename(`Product/${product}`, photo('AAAA'))).toBeUndefined()
  expect(await rename(`Product/${product}`, { prdt_code: 'ZCOPY-2', ...photo('AAAB') })).toBe('isSame')
  expect(await rename(`Debtor/${debtor}`, { dbtr_code: 'ZSON', dbtr_address1: '8 Jalan Ipoh' })).toBe('isSame')
  // The next driver of a taxi gets its number, but not what the last one owes.
  expect(await rename(`Debtor/${debtor}`, { dbtr_name1: 'Siva', dbtr_off_tel: '012-555 1207' })).toBeUndefined()
  // The same number written without dash and space is no new one, so a longer name beside it
  // passes. Below, name and number both differ.
  expect(await rename(`Debtor/${debtor}`, { dbtr_name1: 'Siva Raj', dbtr_off_tel: '0125551207' })).toBeUndefined()
  expect(await rename(`Debtor/${debtor}`, { dbtr_name1: 'Kumar', dbtr_off_tel: '013-700 1955' })).toBe('isSame')
  // Nor does the next article on a hook get what is left of the last one.
  const hook = (prdt_name1: string, prdt_barcode: string) => rename(`Product/${unsold}`, { prdt_name1, prdt_barcode })
  // The product had no barcode yet, so this one replaces none. The next call changes name and
  // barcode together.
  expect(await hook('Phone case pink', '9556000000018')).toBeUndefined()
  expect(await hook('Phone case blue', '9556000000025')).toBe('isSame')
  // A better name alone, or another code, is no other product.
  expect(await rename(`Product/${product}`, { prdt_name1: 'Brown bear' })).toBeUndefined()
  expect(await rename(`Product/${product}`, { prdt_code: 'ZBEAR-26' })).toBeUndefined()
  // Case, dash and space don't make another code, nor does a capital another name.
  expect(await rename(`Product/${product}`, { prdt_code: 'zbear 26', prdt_name1: 'Brown Bear' })).toBeUndefined()
  expect(await rename(`Product/${product}`, bear, 'isSame=yes')).toBeUndefined()
  // Of goods that have just arrived, too, whose list is typed from one record to the next.
  expect(await rename(`Product/${unsold}`, { prdt_code: 'ZHORN-2', prdt_name1: 'Servo horn blue' })).toBe('isSame')
})

test('Whoever types a successor over a salesman is asked, as all that he has sold would be the new one’s', async () => {
  const admin = await tested.signIn('admin')
  const shop = openShop(tested)
  const [hd_customer, product] = [await shop.addDebtor({ dbtr_term: 1 }), await shop.addProduct()]
  const hd_salesman = (await admin.put('/api/SalesMan/', { slmn_code: 'ZS3', slmn_name1: 'Ali Rahman' })).body.slmn_no
  const rename = async (slmn_name1: string, answer = '') =>
    (await admin.put(`/api/SalesMan/${hd_salesman}?answers=${answer}`, { slmn_name1 })).body.question
  // Nothing has been sold under this salesman yet, so even another person's name goes through.
  expect(await rename('Alice Tan')).toBeUndefined()
  const billHeader = { hd_type2: 'INV', hd_customer, hd_salesman, hd_trandate: '2026-03-02' }
  const sold = await admin.put('/api/BillHeader/TaxInvoice/Create', {
    billHeader,
    billDetail: [lineOf(product, 1, 10)],
  })
  expect(sold.status, JSON.stringify(sold.body)).toBe(200)
  // Part of the former name remains, so it passes as the same person. The next name shares no word
  // with it.
  expect(await rename('Alice TAN Mei Ling')).toBeUndefined()
  expect(await rename('Badrul Hisham')).toBe('isSame')
  expect(await rename('Badrul Hisham', 'isSame=yes')).toBeUndefined()
})

test('Whoever moves a product to another group, or takes the tax from one, hears that its products bear another tax', async () => {
  const admin = await tested.signIn('admin')
  const shop = openShop(tested)
  const addGroup = (code: string, tax: number | null) =>
    shop.insert('groupinvmst', 'grpinv_no', { grpinv_code: code, grpinv_name1: code, grpinv_vattypeAR: tax })
  const [tax, other] = [await shop.addTax('Include', 8), await shop.addTax('Include', 6)]
  const [taxed, alike, untaxed] = [await addGroup('TX1', tax), await addGroup('TX2', tax), await addGroup('TX3', null)]
  const product = await shop.addProduct({ prdt_group: taxed })
  // Has a tax of its own that overrides its group's, so it must not be counted when the group
  // loses its tax.
  await shop.addProduct({ prdt_group: taxed, prdt_vat_group: other })
  // An answer without a notice becomes an empty list, so silence and notices compare alike.
  const told = async (path: string, values: Row) =>
    ((await admin.put(`/api/${path}`, values)).body.notice ?? []).map((one: Row) => one.values)
  const change = (values: Row) => told(`Product/${product}`, values)
  // The other group bears the same tax, so nothing changes for the product.
  expect(await change({ prdt_group: alike })).toEqual([])
  expect(await change({ prdt_group: untaxed })).toEqual([{ count: 1 }])
  expect(await change({ prdt_vat_group: other })).toEqual([])
  // Losing its own tax while moving back leaves the product with that of the group, so the notice
  // names the new tax. Without one, as above, it has just the count.
  expect(await change({ prdt_vat_group: null, prdt_group: taxed })).toEqual([{ count: 1, tax: 'Tax' }])
  expect(await told(`InventoryGroup/${taxed}`, { grpinv_name1: 'Teas' })).toEqual([])
  // Counts 1 although two products are in the group, as the second keeps its own tax.
  expect(await told(`InventoryGroup/${taxed}`, { grpinv_vattypeAR: null })).toEqual([{ count: 1 }])
})
