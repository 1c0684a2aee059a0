import { tables } from '../../../common/dictionary/dictionary.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { defineArea } from '../defineArea.ts'
import { accountBalanceToday } from './balancesToday.ts'
import { moneyRule, postedRule } from './controlAccounts.ts'
import { lockBooks } from './lockBooks.ts'
import { movementRule } from './movementRule.ts'
import { partyRule } from './partyRule.ts'

/** A record that documents may name is deleted before a document is stored or after it, never meanwhile. */
const namedRule: SavingRule = { lockDeletion: ({ db }) => lockBooks(db) }
const named = tables.filter(({ keptFor }) => keptFor).map(({ entity }) => [entity, namedRule])

/** The books: ledger, open items and stock. They have no calls of their own; the documents' areas post to them. */
export const ledgerArea = defineArea({
  resources: {},
  handlers: {},
  rules: {
    ...Object.fromEntries(named),
    Account: { ...namedRule, ...moneyRule, workedOut: { acct_balance: accountBalanceToday } },
    Debtor: { ...namedRule, ...partyRule('AR') },
    Creditor: { ...namedRule, ...partyRule('AP') },
    TaxGroup: { ...namedRule, ...postedRule('vat_acno') },
    BillControl: postedRule('bilctrl_gl_acc'),
    MercMovement: movementRule,
  },
})
