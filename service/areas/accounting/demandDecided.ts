import { creditReturn } from '../../../common/rules/creditReturn.ts'
import { exact, toPlaces, zero } from '../../../common/rules/decimal.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { someOf } from '../../../common/rules/someOf.ts'
import type { Claim } from './composeClaim.ts'
import { readReturnTerms } from './readReturnTerms.ts'

/**
 * Asks before goods are credited whose invoice of an earlier day still waits for an approval: an older one, or the price
 * of today, would give back another amount than was charged for them.
 */
export async function demandDecided(
  call: Call,
  debtor: number,
  claims: readonly Pick<Claim['typed'], 'cm_amount' | 'cm_product_no' | 'cm_qty'>[],
  day: string,
): Promise<void> {
  const sum = (values: readonly (number | undefined)[]) =>
    toPlaces(
      values.reduce((all, value) => all.plus(exact(value)), zero),
      6,
    )
  const [product, quantity] = [claims[0]?.cm_product_no, sum(claims.map(({ cm_qty }) => cm_qty))]
  if (!call.answers || !product || quantity <= 0) return
  const { parts } = (await readReturnTerms(call.db, debtor, product, quantity, day, true))!
  const waiting = parts.flatMap(({ sale }) => (sale?.header.hd_active === 0 ? sale.header.hd_refno : []))
  const now = sum(claims.map(({ cm_amount }) => cm_amount))
  const then = sum(parts.map((part) => creditReturn(part.terms, part.quantity).amount))
  if (!waiting.length || now === then) return
  const [amount, charged] = [now, then].map((value) => value.toFixed(2))
  demandYes(call, 'isUndecided', isWaiting, { invoices: someOf(waiting).join(', '), amount, charged })
}

const isWaiting =
  'Still waiting for approval: {{invoices}}. Until then these goods are credited with {{amount}} in place of {{charged}}. Credit them now?'
