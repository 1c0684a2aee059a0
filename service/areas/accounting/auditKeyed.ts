import { type Actor, audit } from '../../entities/audit.ts'

/** What the audit log tells of a keyed document. */
interface Told {
  no: number
  reference: string
  amount: number
  /** The amount so far, of a changed one. */
  former?: number
}

/** Enters a keyed document in the audit log: its number and total, of a changed one after the former total. */
export function auditKeyed(actor: Actor, module: string, { no, reference, amount, former }: Told): void {
  const totals = (former === undefined ? [amount] : [former, amount]).map((total) => money.format(total))
  const business = former === undefined ? 'Insert' : 'Modify'
  audit(actor, module, business, [{ key: no, text: `${reference} · ${totals.join(' → ')}` }])
}

const money = new Intl.NumberFormat('en', { minimumFractionDigits: 2, maximumFractionDigits: 2 })
