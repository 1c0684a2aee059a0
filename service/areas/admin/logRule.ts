import { tableOf, tables } from '../../../common/dictionary/dictionary.ts'
import { labelOf } from '../../../common/dictionary/labels.ts'
import { labelIn } from '../../../common/dictionary/words/labelIn.ts'
import type { Language } from '../../core/mailTexts.ts'
import type { SavingRule } from '../../entities/rules.ts'

/**
 * A row of the audit log ends with what was changed, or with the moment that it tells of: "AUD : Audited
 * (bank_officer)", "REC000031 · 8.00 (ra_dbcr_no: A → B)", "IV000012 · 20.00 (Before Insert)". Its reader gets the
 * names as his screens have them.
 */
export const logRule: SavingRule = {
  tell({ language }, { module, remark }): Record<string, string> {
    if (typeof remark !== 'string') return {}
    const told = remark.replace(marks, (mark) => labelFor(mark, String(module), language) ?? mark)
    return told === remark ? {} : { remark: told }
  },
}

/** What may be a name: it stands alone, or in a list at the end, there before its values if the log has them. */
const marks = /(?<=^| \(|, )\w[\w ]*(?=$|\)$|, |: )/gs

function labelFor(mark: string, module: string, language: Language): string | undefined {
  const table = [tableOf(module), ...tables].find((one) => one && Object.hasOwn(one.columns, mark))
  const english = table && mark.includes('_') ? labelOf(table, mark) : others.get(mark)
  return english && (labelIn(language, english, mark) ?? english)
}

/**
 * What is no column: the moments of a document's change, its party, a time sheet's regular clocks as its card calls them,
 * and the settings of the report server and the printer.
 */
const others = new Map(
  Object.entries({
    hd_debtor: 'Debtor',
    hd_creditor: 'Creditor',
    clock_in: 'Clock-In',
    clock_out: 'Clock-Out',
    clock_in2: 'Clock-In 2',
    clock_out2: 'Clock-Out 2',
    'Before Insert': 'Before',
    'After Insert': 'After',
    kv_api_host: 'Kestrova URL',
    kv_api_port: 'Kestrova Port No',
    kv_api_version: 'Kestrova Version',
    kv_api_custid: 'Kestrova Api Cust Id',
    kv_api_db_port: 'Kestrova Api DB Port',
    kv_api_htaccess_username: 'Kestrova Api HTaccess UserName',
    kv_api_htaccess_password: 'Kestrova Api HTaccess Password',
    kv_qel_printer_lang: 'Printer Language',
    kv_qel_printer_port: 'Printer Port',
    kv_qel_printer_baud_rate: 'Printer Baud Rate',
  }),
)
