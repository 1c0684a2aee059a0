import { type Actor, audit, type Changed } from '../../entities/audit.ts'

/** What the audit log tells of a keyed document. */
interface Told {
  no: number
  reference: string
  amount: number
  /** The amount so far, of a changed one. */
  former?: number
  /** What else was changed. */
  changed?: readonly Changed[]
}

/** Enters a keyed document in the audit log: its number and total, of a changed one also the former and what else. */
export function auditKeyed(actor: Actor, module: string, { no, reference, amount, former, changed }: Told): void {
  const totals = [...new Set([former ?? amount, amount])].map((total) => money.format(total))
  const business = former === undefined ? 'Insert' : 'Modify'
  audit(actor, module, business, [{ key: no, text: `${reference} · ${totals.join(' → ')}`, fields: changed }])
}

const money = new Intl.NumberFormat('en', { minimumFractionDigits: 2, maximumFractionDigits: 2 })
