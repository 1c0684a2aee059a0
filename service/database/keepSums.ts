import type { Table } from '../../common/dictionary/table.ts'
import { quote } from './sql.ts'

/** Columns of sums that the summed rows don't have, with how they follow from those that they do. */
export const derivedColumns = {
  dt_year: 'coalesce(extract(year from dt_trandate)::integer, 0)',
  /** What was sold: a line below 0, such as an old part in exchange for a new one, takes goods back. */
  dt_sold: 'case when dt_amount < 0 then -abs(dt_qty) else dt_qty end',
  /** After all discounts. A line's tax lies in its amount or comes on top. */
  dt_nett: `dt_amount - coalesce(dt_bill_discount, 0)
    - case when dt_pvat_type = 'Include' then coalesce(dt_gross_vat_amount, 0) else 0 end`,
}

const valueOf = (column: string) => (derivedColumns as Record<string, string>)[column] ?? quote(column)

/** What a statement leaves to count in, and to take out. */
const changes: Readonly<Record<string, readonly (readonly [rows: string, sign: '+' | '-', which: 'new' | 'old'])[]>> = {
  insert: [['added', '+', 'new']],
  update: [
    ['removed', '-', 'old'],
    ['added', '+', 'new'],
  ],
  delete: [['removed', '-', 'old']],
}

/** Triggers that keep a table of sums in step with the rows it sums, once for each statement and in its transaction. */
export function keepSums(table: Table): string[] {
  if (!table.sumsOf) return []
  return Object.entries(changes).flatMap(([event, parts]) => {
    const trigger = quote(`${table.table}_${event}`)
    const given = parts.map(([rows, , which]) => `${which} table as ${rows}`).join(' ')
    return [
      `create or replace function ${trigger}() returns trigger language plpgsql as $$begin ${addSums(table, parts)}; return null; end$$`,
      ...table.sumsOf!.map(
        (source) =>
          `create or replace trigger ${trigger} after ${event}
            on ${quote(source)} referencing ${given} for each statement execute function ${trigger}()`,
      ),
    ]
  })
}

/** Statements that fill a new table of sums from the rows that there are. */
export const fillSums = (table: Table): string[] =>
  (table.sumsOf ?? []).map((source) => addSums(table, [[quote(source), '+']]))

/** Rows are locked in the order of their keys, so that two transactions never wait for each other. */
function addSums(table: Table, parts: readonly (readonly [rows: string, sign: '+' | '-', ...unknown[]])[]): string {
  const target = quote(table.table)
  const keys = table.key.map(quote).join(', ')
  const sums = Object.keys(table.columns).filter((column) => !table.key.includes(column))
  const keyOf = (column: string) =>
    `${table.columns[column]!.type === 'reference' ? `coalesce(${quote(column)}, 0)` : valueOf(column)} as ${quote(column)}`
  const countOf = (column: string) => (column === 'documents' ? '1' : `coalesce(${valueOf(column)}, 0)`)
  const rows = parts.map(
    ([from, sign]) =>
      `select ${[...table.key.map(keyOf), ...sums.map((column) => `${sign}${countOf(column)} as ${quote(column)}`)].join(', ')} from ${from}`,
  )
  return `insert into ${target} (${keys}, ${sums.map(quote).join(', ')})
    select ${keys}, ${sums.map((column) => `sum(${quote(column)})`).join(', ')}
      from (${rows.join(' union all ')}) changed
    group by ${keys} having ${sums.map((column) => `sum(${quote(column)}) <> 0`).join(' or ')} order by ${keys}
    on conflict (${keys}) do update set ${sums.map((column) => `${quote(column)} = ${target}.${quote(column)} + excluded.${quote(column)}`).join(', ')}`
}
