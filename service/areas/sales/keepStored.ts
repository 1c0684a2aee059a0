import { sentHeader } from '../../../common/actions/sales/inventSalesOrder.ts'
import { areSoldAlike } from '../../../common/rules/keepStored.ts'
import { readChosenUnit } from '../../../common/rules/sellingUnits.ts'
import type { DocumentSettings } from '../../../common/rules/documentSettings.ts'
import type { Composed, ComposedHeader, ComposedLine } from './composeDocument.ts'
import type { SentHeader, SentRow } from './sentDocument.ts'

/** The stored document that a change begins with. */
export interface Kept extends ComposedHeader {
  lines: ComposedLine[]
}

/** What was sent of a change; as long as the debtor stays, a field that was left out keeps its value. */
export function withStoredFields(sent: SentHeader, kept: Kept): SentHeader {
  if (sent.hd_customer !== kept.hd_customer) return sent
  const left = Object.keys(sentHeader).filter((field) => sent[field as keyof SentHeader] === undefined)
  return { ...sent, ...pick(kept, left as never[]) }
}

/**
 * Gives a changed document all of its stored form that doesn't follow from the change, whatever its debtor, products and
 * type have become since: for the same debtor his terms and accounts, while it sells the same also every amount.
 */
export function keepStored(
  { header, lines }: Composed,
  rows: readonly SentRow[],
  { lines: stored, ...old }: Kept,
  { sourceFrom }: Pick<DocumentSettings, 'sourceFrom'>,
): Composed & { isAlike: boolean } {
  const isSameParty = header.hd_customer === old.hd_customer
  const isAlike = isSameParty && header.hd_percent === Number(old.hd_percent) && areSoldAlike(lines, stored)
  const forms = storedFormsOf(lines, stored)
  return {
    isAlike,
    header: {
      ...header,
      ...pick(old, ofDocument),
      ...((isSameParty || sourceFrom !== 'DBCR') && pick(old, ['hd_source'])),
      ...(isSameParty && pick(old, ofParty)),
      // Older versions left some of them empty.
      ...(isAlike && Object.fromEntries(amounts.map((field) => [field, old[field] ?? header[field]]))),
    },
    lines: lines.map((line, at) => {
      const form = forms[at]
      if (!form) return line
      const kept = keepLine(line, rows[at]!, form)
      return isAlike ? { ...kept, dt_gross_vat_amount: form.dt_gross_vat_amount } : kept
    }),
  }
}

/** The stored form of each line: that of the same product, the first for the first. */
export function storedFormsOf<Line extends Pick<ComposedLine, 'dt_prdcode'>>(
  lines: readonly Pick<ComposedLine, 'dt_prdcode'>[],
  stored: readonly Line[],
): (Line | undefined)[] {
  const left = new Map<number, Line[]>()
  for (const line of stored.toReversed()) {
    const product = line.dt_prdcode || 0
    left.set(product, [...(left.get(product) ?? []), line])
  }
  return lines.map(({ dt_prdcode }) => left.get(dt_prdcode || 0)?.pop())
}

/** A line says what it said, but for what was typed. */
function keepLine(line: ComposedLine, row: SentRow, form: ComposedLine): ComposedLine {
  const dt_desc = row.dt_desc || form.dt_desc
  // No unit comes along while products are sold in base units only.
  const unit = readChosenUnit(row.dt_repk_text)?.unit
  const isInItsUnit = (!unit || !form.dt_unit || unit === form.dt_unit) && areSoldAlike([line], [form])
  return {
    ...line,
    dt_desc,
    dt_unit: row.dt_unit || form.dt_unit,
    dt_sorting: dt_desc === form.dt_desc ? form.dt_sorting : line.dt_sorting,
    dt_rec_price: form.dt_rec_price,
    dt_userdefine1: row.dt_userdefine1 === undefined ? form.dt_userdefine1 : line.dt_userdefine1,
    dt_match_id: row.dt_match_id ?? form.dt_match_id,
    dt_promotion: row.promotion ?? (areSoldAlike([line], [form]) ? form.dt_promotion : 0),
    ...(isInItsUnit && pick(form, ['dt_unit', 'dt_repk_format', 'dt_repk_text'])),
  }
}

const ofDocument = ['hd_store', 'hd_bilctrl_type', 'hd_status', 'hd_sys_add_date', 'hd_sys_add_user'] as const

const ofParty = [
  'hd_job',
  'hd_task',
  'hd_acc_no',
  'hd_terms',
  'hd_currency',
  'hd_rate',
  'hd_vat_group',
  'hd_vat_type',
  'hd_vat_percent',
] as const

const amounts = [
  'hd_gross',
  'hd_discount',
  'hd_xdiscount',
  'hd_vat_amt',
  'hd_percent_tax',
  'hd_tax',
  'hd_xtax',
  'hd_round',
  'hd_amount',
] as const

const pick = <Row extends object, Field extends keyof Row>(row: Row, fields: readonly Field[]): Pick<Row, Field> =>
  Object.fromEntries(fields.filter((field) => field in row).map((field) => [field, row[field]])) as Pick<Row, Field>
