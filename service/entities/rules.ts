import type { Told } from '../../common/actions/replies.ts'
import type { Call, Row } from '../core/call.ts'
import type { Sql } from '../database/sql.ts'

/** What a screen opens of a table to those who may not read or write all of it. */
export interface PartRight {
  /** They search and export it, but get only what its listing shows. */
  lists?: true
  /**
   * Unless they hold the table's own listing, they open and list only the records `within`, and of those that they pick
   * from they get the names alone.
   */
  confines?: true
  /** Columns that they may change. */
  changes?: readonly string[]
  /** They may delete its files, though nobody changes its records by the standard actions. */
  deletesFiles?: true
}

/**
 * What a table does beyond the common order of saving: checks of its own, and what follows from it. Runs in the same
 * transaction.
 */
export interface SavingRule {
  /** Rights to a part of the table, by the route of the screen that gives them. */
  partRights?: Readonly<Record<string, PartRight>>
  /** Further columns that those may read who only pick from it. */
  picked?: readonly string[]
  /** Condition on the rows that the standard actions let this user read; nothing for all of them. */
  within?(call: Call): Sql | undefined
  /** Condition on the rows that lists show him, where they are more than those that he opens. */
  listedWithin?(call: Call): Sql
  /** Columns that are worked out whenever they are read, whatever is stored. */
  workedOut?: Readonly<Record<string, Sql>>
  /** Takes a lock before anything of the record is read or written. `changed` holds the values of a change. */
  lock?(call: Call, changed?: Row): Promise<unknown> | void
  /** The same before a deletion alone. */
  lockDeletion?(call: Call): Promise<unknown>
  /** What follows from a change depends on what it changes, so nobody else changes the record from its reading on. */
  isHeld?: true
  /** `prepare` compares a new record with the stored ones, so each of many is stored before the next is looked at. */
  isCompared?: true
  /** Completes or refuses the values about to be written. `before` is the stored record of a change. */
  prepare?(call: Call, values: Row, before?: Row): Promise<void> | void
  /**
   * Runs after the record is written; `after` is missing when it was deleted. The reply's `notice` tells the user what it
   * answers.
   */
  follow?(call: Call, after: Row | undefined, before?: Row): Promise<readonly Told[] | void> | void
  /** The same for many new records at once, where one by one would take long; it is told nothing. */
  followNew?(call: Call, records: readonly Row[]): Promise<unknown>
  /** Texts that the caller reads in place of stored ones, by field; in lists too. */
  tell?(call: Call, record: Row): Readonly<Record<string, string>>
  /** Adds to a record before it is answered, or takes away. */
  answer?(call: Call, record: Row): Promise<void> | void
}

const rules = new Map<string, SavingRule>()

/** Hands the entities the areas' rules by entity name; called once at the start. */
export function installRules(areas: readonly Readonly<Record<string, SavingRule>>[]): void {
  rules.clear()
  for (const [entity, rule] of areas.flatMap((area) => Object.entries(area)))
    rules.set(entity, rules.has(entity) ? addFollower(entity, rules.get(entity)!, rule) : rule)
}

/** One area decides about an entity; others may follow its saves, in the order of the areas. */
function addFollower(entity: string, first: SavingRule, second: SavingRule): SavingRule {
  const both = Object.keys(second).find((step) => step !== 'follow' && step in first)
  if (both) throw new Error(`Two areas have a rule for ${both} of ${entity}.`)
  return {
    ...first,
    ...second,
    async follow(call, after, before) {
      const told = await first.follow?.(call, after, before)
      return [...(told ?? []), ...((await second.follow?.(call, after, before)) ?? [])]
    },
  }
}

export const ruleOf = (entity: string): SavingRule => rules.get(entity) ?? {}
