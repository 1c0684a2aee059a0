import { labelIn } from '../../../common/dictionary/words/labelIn.ts'
import type { Row } from '../../core/call.ts'
import { type Sql, sql } from '../../database/sql.ts'
import type { SavingRule } from '../../entities/rules.ts'

/** The cash book shares its table with the journals. Its list says which entries are completed. */
export const cashEntryRule: SavingRule = {
  within: () => sql`hd_type1 = 'GL'`,
  tell: ({ language }, { hd_active, hd_posting }): Record<string, string> => {
    if (hd_active === undefined || hd_posting === undefined) return {}
    const state = hd_posting ? 'Completed' : 'Incomplete'
    return { hd_active: labelIn(language, state) ?? state }
  },
}

/**
 * The list is there to complete entries: it shows the others, and what was taken back, only to who looks for a day, a
 * number or a creditor. What he got in advance stands on no other list.
 */
export const listedEntries = (asked: Row): Sql[] =>
  ['hd_transno', 'hd_transdate', 'hd_refno1', 'hd_refno2', 'hd_vat_dbcr', 'q'].some((field) => asked[field])
    ? []
    : [sql`hd_posting is null and hd_amount <> 0`]
