import { tables } from '../../../common/dictionary/dictionary.ts'
import { AppError } from '../../core/appError.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { defineArea } from '../defineArea.ts'
import { lockBooks } from './lockBooks.ts'
import { standardAccounts } from './readChart.ts'
import { movementRule } from './movementRule.ts'

/** A record that documents may name is deleted before a document is stored or after it, never meanwhile. */
const namedRule: SavingRule = { lockDeletion: ({ db }) => lockBooks(db) }
const named = tables.filter(({ keptFor }) => keptFor === 'documents').map(({ entity }) => [entity, namedRule])

/** Postings find these accounts by their codes. Whatever has a balance is named by a posting, and kept for that. */
const accountRule: SavingRule = {
  ...namedRule,
  follow(_call, after, before) {
    const isStandard = Object.values<unknown>(standardAccounts).includes(before?.acct_code)
    if (isStandard && after?.acct_code !== before!.acct_code)
      throw new AppError(409, 'standard_account', 'Documents are posted to this account: it must keep its code.')
  },
}

/** The books: ledger, open items and stock. They have no calls of their own; the documents' areas post to them. */
export const ledgerArea = defineArea({
  resources: {},
  handlers: {},
  rules: { ...Object.fromEntries(named), Account: accountRule, MercMovement: movementRule },
})
