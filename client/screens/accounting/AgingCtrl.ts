import type { AgingSummaryRow } from '../../../common/actions/accounting/reportLedger.ts'
import { t } from '../../core/translations.ts'
import { today } from '../../forms/dates.ts'
import { decodeHtmlEntity } from '../../forms/htmlEntities.ts'
import type { SearchRequest, TableConfig } from '../../forms/tableConfig.ts'
import type { Bar } from '../../forms/bar.ts'
import { dateField, field, onceTyped, selectField } from './fields.ts'
import { sideOf } from './partySides.ts'
import SearchListCtrl, { searching } from './SearchListCtrl.ts'

const buckets = [0, 1, 2, 3, 4, 5, 6] as const

/** What one party owes or is owed on a day, by age; a bar opens its documents. */
export default class AgingCtrl extends SearchListCtrl {
  static override refs = [...SearchListCtrl.refs, 'summary']
  readonly side = sideOf(this.context)
  readonly title = `${this.side.name} Aging`
  protected override readonly replayed = [this.side.key, 'to_date', 'use_document_date', 'target_due']
  protected override readonly troubleType = 'error'
  summary: { name: string; bars: Bar[]; total: number; unposted: number } | undefined = undefined
  tableConfig: TableConfig = {
    tName: `${this.side.key}_aging_chat`,
    tCols: [],
    tSearches: [
      selectField(this.side.key, this.side.name, this.side.codeSelect, onceTyped),
      dateField('to_date', 'Date to', 'DD/MM/YYYY', { isPast: true }),
      field('use_document_date', 'Use Document Date', 'booleanWithoutAll'),
      field('target_due', 'Target Based on Due Date', 'booleanWithoutAll'),
    ],
    searchValues: { to_date: today() },
    tOptions: { isPaginated: false, isTable: false, toolBar: searching },
  }
  #newest: SearchRequest | undefined

  protected override troubleOf(request: SearchRequest) {
    const missing = request[this.side.key] ? !request.to_date && 'Date to' : this.side.name
    return missing && t('{{field}}: cannot be blank!', { field: t(missing) })
  }

  protected async ask(request: SearchRequest) {
    this.#newest = request
    const reply = await this.side.searchAging(request as never).catch((failure: unknown) => {
      if (this.#newest === request) this.summary = undefined
      throw failure
    })
    if (this.#newest !== request) return []
    const [row, { unpost_amount }] = reply.data
    const party = `${this.side.routes.aging}/Month/${request[this.side.key] as number}/${row.to_date}`
    const modes = `${request.target_due as boolean | undefined}/${request.use_document_date ? 1 : 0}`
    const bars = buckets.map((bucket) => ({
      label: (bucket === 6 ? '<= ' : '') + row[`lable_m${bucket}`],
      value: row[`month${bucket}`],
      path: `${party}/${row[`req_m${bucket}`]}/${modes}`,
    }))
    const name = decodeHtmlEntity(String(row[`${this.side.prefix}_name1`]))
    this.summary = { name, bars, total: row.total, unposted: unpost_amount ?? 0 }
    this.facts = this.#describe(row)
    return []
  }

  #describe(row: AgingSummaryRow): string[] {
    const { prefix, ledger } = this.side
    const limit = Number(row[`${prefix}_limit`])
    const facts = {
      Address: row[`${prefix}_address`],
      Tel: row[`${prefix}_off_tel`],
      Term: row.term_code,
      Limit: limit ? limit.toFixed(2) : t('no limit'),
      ...(ledger === 'AR' && { Salesman: row.slmn_display }),
    }
    return Object.entries(facts).map(([label, value]) => `${t(label)}: ${value || '-'}`)
  }
}
