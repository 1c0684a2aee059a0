/*
 * Shows a demo company its open bills and records them as paid without moving money. It takes two
 * posts to the same address: the first names the payer and gets the cart, the second comes from
 * the cart's form and carries the sum that was shown. Bills and sum are read anew each time, and
 * the payment is stored only if that sum still holds.
 */
import { randomUUID } from 'node:crypto'
import type { FastifyInstance } from 'fastify'
import type { Bill } from '../../common/actions/admin/billing.ts'
import { owedOf } from '../../common/rules/owedOf.ts'
import { demoCheckoutPath } from '../areas/admin/billingHandlers.ts'
import { findOpenBills, lockBills, readPayer, storePayment } from '../areas/admin/payBills.ts'
import type { Row, Service } from '../core/call.ts'
import { type Language, readLanguage } from '../core/mailTexts.ts'

/** The checkout of the demo companies. Of the posted cart it believes only who pays. */
export function addDemoCheckoutRoutes(server: FastifyInstance, service: Service): void {
  server.post('/checkout/:mark', async (request, reply) => {
    const { custom, agreed } = (request.body ?? {}) as Row
    const company = typeof custom === 'string' ? readPayer(service, custom) : undefined
    // The whole address is compared, including any query, so the mark must be the one that belongs
    // to the company named in `custom`.
    if (!company || request.url !== demoCheckoutPath(service, company)) return reply.callNotFound()
    // If the page showed 120.00 and a new bill has made it 150.00, `isPaying` is false, nothing is
    // stored and the cart is drawn again with 150.00.
    const { bills, sum, isPaying } = await service.database.transaction(company.schema, async (db) => {
      // The lock comes before the reading, so that the sum compared is that of the bills then
      // paid.
      await lockBills(db, company)
      const open = await findOpenBills(db)
      // A sum that has changed since the page was shown is shown again.
      const isPaying = open.bills.length > 0 && agreed === open.sum
      // The amount is our own sum, not the posted one.
      const payment = { reference: `demo-${randomUUID()}`, amount: open.sum, address: request.ip }
      if (isPaying) await storePayment(db, company, payment)
      return { ...open, isPaying }
    })
    const language = readLanguage(request.headers['accept-language'])
    // Without open bills the answer is "paid" too: a second press after a payment finds none and
    // stores nothing.
    const body =
      isPaying || !bills.length ? `<p>${texts[language].paid}</p>` : drawCart(language, company.id, bills, sum)
    // A stored copy of the page could show a sum that no longer holds.
    return reply.type('text/html; charset=utf-8').header('Cache-Control', 'no-store').send(drawPage(language, body))
  })
}

const texts: Record<Language, Record<'title' | 'note' | 'total' | 'pay' | 'paid', string>> = {
  en: {
    title: 'Demo checkout',
    note: 'No money is moved.',
    total: 'Total',
    pay: 'Pay now',
    paid: 'These bills are paid. You can close this window.',
  },
  th: {
    title: 'ชำระเงิน (ตัวอย่าง)',
    note: 'ไม่มีการตัดเงินจริง',
    total: 'รวม',
    pay: 'ชำระเงินตอนนี้',
    paid: 'ชำระบิลเหล่านี้แล้ว ปิดหน้าต่างนี้ได้',
  },
  zh: {
    title: '演示付款',
    note: '不会实际扣款。',
    total: '合计',
    pay: '立即付款',
    paid: '账单已付清，可以关闭此窗口。',
  },
}

/** Only numbers and dates of our own rows get into the page. */
function drawCart(language: Language, comp: number, bills: readonly Bill[], sum: string): string {
  const { note, total, pay } = texts[language]
  // Names the payer again for the second post, where it is read back from `custom`.
  const custom = btoa(JSON.stringify({ comp }))
  const rows = bills.map((bill) => `<tr><td>${bill.cpm_created_date}<td>$${owedOf(bill).toFixed(2)}`)
  // The form has no address of its own, so the browser posts to the one it is on, mark included.
  // The button itself carries the sum as `agreed`.
  return `<p>${note}</p><table>${rows.join('')}<tfoot><tr><td>${total}<td>$${sum}</table>
    <form method="post"><input type="hidden" name="custom" value="${custom}">
    <button name="agreed" value="${sum}">${pay}</button></form>`
}

/**
 * The body is inserted as it stands, so it must arrive as finished markup.
 */
const drawPage = (language: Language, body: string) => `<!doctype html><html lang="${language}">
  <meta name="viewport" content="width=device-width, initial-scale=1"><title>${texts[language].title}</title>
  <style>
    body { margin: 0; padding: 16px; background: #f1f4f5; color: #131f23; font: 16px system-ui, sans-serif }
    main { max-width: 360px; margin: 10vh auto; padding: 24px; border-radius: 6px; background: white }
    h1 { margin: 0; font-size: 20px }
    table { width: 100%; margin: 24px 0; border-collapse: collapse; font-variant-numeric: tabular-nums }
    td { padding: 8px 0; border-top: 1px solid #dbe1e3 }
    td + td { text-align: right }
    tfoot { font-size: 20px; font-weight: 600 }
    button { width: 100%; height: 44px; border: 0; border-radius: 4px; background: #005d6e; color: white; font: inherit }
  </style>
  <main><h1>${texts[language].title}</h1>${body}</main></html>`
