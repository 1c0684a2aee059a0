import { type Cell, headOf, leavesOf, type ReportTable } from '../../../../screens/hranalytics/reportTable.ts'

/** How many columns of times a sheet of paper holds. */
const mostColumns = { upright: 10, across: 15 }

/** A whole report for paper and spreadsheet; the page itself draws only the lines in view. */
export function drawTable({ headings, lines, foot }: ReportTable): HTMLTableElement {
  const table = document.createElement('table')
  const columns = leavesOf(headings).length
  table.toggleAttribute('data-wide', columns > mostColumns.upright)
  // A printer cuts off what is wider than its paper.
  if (columns > mostColumns.across) table.style.zoom = String(mostColumns.across / columns)
  const add = (part: HTMLTableSectionElement, kind: 'th' | 'td', cells: readonly Cell[]) => {
    const line = part.appendChild(document.createElement('tr'))
    for (const { text, hint, span, rows, align, tone, ground, isCovered, kind: holds, day } of cells) {
      if (isCovered) continue
      const cell = line.appendChild(document.createElement(kind))
      // A heading that is only a sign goes by its meaning.
      cell.textContent = String(text ?? (kind === 'th' ? hint : undefined) ?? '')
      if (span) cell.colSpan = span
      if (rows) cell.rowSpan = rows
      if (align) cell.dataset.align = align
      if (holds) cell.dataset.kind = holds
      if (day) cell.dataset.day = day
      // Whoever was late or left early stands out on paper too.
      if (text && ground !== 'label' && (tone === 'warning' || tone === 'error'))
        cell.className = tone === 'error' ? 'danger' : tone
    }
  }
  const [head, body] = [table.createTHead(), table.createTBody()]
  for (const cells of headOf(headings)) add(head, 'th', cells)
  for (const { kind, cells } of lines) add(body, kind === 'band' || kind === 'sum' ? 'th' : 'td', cells())
  if (foot) add(table.createTFoot(), 'th', foot)
  return table
}
