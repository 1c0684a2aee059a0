import { root } from '../../core/root.ts'
import { t } from '../../core/translations.ts'
import { companyTime } from '../../device/companyTime.ts'
import { formatCell, formatFooter } from './formatCell.ts'
import type { GridState } from './GridState.ts'
import { isExported } from './isExported.ts'
import { footerOf } from './localRows.ts'
import styles from './print.module.css'

const offered = new Map<string, () => HTMLElement>()

/** For a table of which the page shows only a part: how to draw all of it. The answer takes the offer back. */
export function offerTable(id: string, draw: () => HTMLElement): () => void {
  offered.set(id, draw)
  return () => void offered.delete(id)
}

/** The table of a page by its id. */
export function findTable(id: string): HTMLElement {
  const table = offered.get(id)?.() ?? document.getElementById(id)
  if (!table) throw new Error('There is no table to take.')
  return table
}

/** When a list is taken to paper: a stock, or a debt, is that of its day. */
export const printedAt = (): string => companyTime.show().format('DD/MM/YYYY HH:mm')

/** Prints a table under its company, the time and a title, and nothing else of the page. Rows marked "print-hidden" stay out. */
export function print(table: HTMLElement, title: string): void {
  const sheet = document.createElement('div')
  sheet.className = styles.sheet!
  const heading = document.createElement('h1')
  heading.textContent = title
  const copy = table.cloneNode(true) as HTMLElement
  copy.removeAttribute('id')
  for (const hidden of copy.querySelectorAll('[print-hidden]')) hidden.remove()
  const company = document.createElement('p')
  company.textContent = root.compName
  const time = document.createElement('time')
  time.textContent = printedAt()
  sheet.append(time, company, heading, copy)
  document.body.append(sheet)
  const pageTitle = document.title
  document.title = title // browsers name a PDF after it
  window.addEventListener(
    'afterprint',
    () => {
      sheet.remove()
      document.title = pageTitle
    },
    { once: true },
  )
  window.print()
}

/** All rows that a grid's search found as a table, as the grid shows them, under what they are about. */
export async function drawGrid(grid: GridState): Promise<HTMLTableElement> {
  const { rows, aggr } = await grid.fetchAll()
  const columns = grid.columns.filter(isExported)
  const table = document.createElement('table')
  const about = grid.options.toolBar?.copyTo?.about?.()
  if (about) table.createCaption().textContent = about
  const add = (part: HTMLTableSectionElement, kind: 'th' | 'td', texts: string[]) => {
    const line = part.insertRow()
    for (const [index, text] of texts.entries()) {
      const cell = document.createElement(kind)
      cell.textContent = text
      cell.dataset.align = columns[index]!.colAlign
      line.append(cell)
    }
  }
  add(
    table.createTHead(),
    'th',
    columns.map((column) => t(column.colHead)),
  )
  const body = table.createTBody()
  for (const row of rows) {
    add(
      body,
      'td',
      columns.map((column) => formatCell(row, column)),
    )
  }
  if (grid.options.isAggregate) {
    add(
      table.createTFoot(),
      'td',
      columns.map((column) => formatFooter(footerOf(column, rows, aggr), column)),
    )
  }
  return table
}
