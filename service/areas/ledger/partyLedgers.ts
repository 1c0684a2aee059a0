import { raw } from '../../database/sql.ts'

const ledgerOf = (party: string, prefix: string) => ({
  /** Table of the parties, and that of their items. */
  parties: raw(`${party}mst`),
  items: raw(`${party}_detail`),
  /** Column of the ledger's lines that names the party. */
  named: raw(`lg_${party}`),
  /** A column of the parties' table by its name after the prefix. */
  column: (ending: string) => raw(prefix + ending),
})

/** Debtors and creditors are kept alike, each in tables of their own. */
export const partyLedgers = { AR: ledgerOf('debtor', 'dbtr_'), AP: ledgerOf('creditor', 'crdt_') }

export type PartyLedger = keyof typeof partyLedgers
