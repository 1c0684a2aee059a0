import { tableOf, tables } from '../../../common/dictionary/dictionary.ts'
import { labelOf } from '../../../common/dictionary/labels.ts'
import { labelIn } from '../../../common/dictionary/words/labelIn.ts'
import type { Language } from '../../core/mailTexts.ts'
import type { SavingRule } from '../../entities/rules.ts'

/**
 * A row of the audit log ends with the names of what was changed, or with the moment that it tells of: "AUD : Audited
 * (bank_officer)", "IV000012 · 20.00 (Before Insert)". Its reader gets them as his screens name them.
 */
export const logRule: SavingRule = {
  tell({ language }, { module, remark }): Record<string, string> {
    if (typeof remark !== 'string') return {}
    const [, text = '', marks = ''] = /^(.*) \(([\w, ]+)\)$/s.exec(remark) ?? ['', '', remark]
    const labels = marks.split(', ').map((mark) => labelFor(mark, String(module), language))
    if (!labels.every((label) => label !== undefined)) return {}
    return { remark: text ? `${text} (${labels.join(', ')})` : labels.join(', ') }
  },
}

function labelFor(mark: string, module: string, language: Language): string | undefined {
  const own = tableOf(module)
  const table = own && mark in own.columns ? own : tables.find(({ columns }) => mark.includes('_') && mark in columns)
  const english = table ? labelOf(table, mark) : others.get(mark)
  return english && (labelIn(language, english, mark) ?? english)
}

/** What is no column: the moments of a document's change, and the settings of the report server and the printer. */
const others = new Map(
  Object.entries({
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
