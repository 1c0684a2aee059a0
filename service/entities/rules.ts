import type { Call, Row } from '../core/call.ts'
import type { Sql } from '../database/sql.ts'

/**
 * What a table does beyond the common order of saving: checks of its own, and what follows from it. Runs in the same
 * transaction.
 */
export interface SavingRule {
  /** Condition on the rows that the standard actions let this user read. */
  within?(call: Call): Sql
  /** Completes or refuses the values about to be written. `before` is the stored record of a change. */
  prepare?(call: Call, values: Row, before?: Row): Promise<void> | void
  /** Runs after the record is written; `after` is missing when it was deleted. */
  follow?(call: Call, after: Row | undefined, before?: Row): Promise<void> | void
  /** Adds to a record before it is answered, or takes away. */
  answer?(call: Call, record: Row): Promise<void> | void
}

const rules = new Map<string, SavingRule>()

/** Hands the entities the areas' rules by entity name; called once at the start. */
export function installRules(given: Readonly<Record<string, SavingRule>>): void {
  for (const [entity, rule] of Object.entries(given)) rules.set(entity, rule)
}

export const ruleOf = (entity: string): SavingRule => rules.get(entity) ?? {}
