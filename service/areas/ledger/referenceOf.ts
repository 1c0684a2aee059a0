import { type Sql, sql } from '../../database/sql.ts'
import type { PartyLedger } from './partyLedgers.ts'

/** The number of an item. A supplier's bill has that which he gave it, where it was sent along. */
export const referenceOf = (ledger: PartyLedger): Sql =>
  ledger === 'AR'
    ? sql`apar_refno1`
    : sql`coalesce(case when inv_link_transno is not null then nullif(apar_refno2, '') end, apar_refno1)`
