import type { CellObject, Range } from '@e965/xlsx'

/** Days between the day 0 of most workbooks and that of those which count from 1904. */
const from1904 = 1462
/** Rows at the top among which the headings are sought. */
const mostAbove = 50

type Cells = (CellObject | undefined)[]
/** What a heading stands for; nothing for any other text. */
type NameHeading = (written: string) => string | undefined

/**
 * The rows of a workbook's last sheet that is in sight and has some, by its headings. These stand in the row where most of
 * them are known, which may lie below a title, or else in the first one. Dates stay day numbers, which no time zone
 * shifts; those under `dateHeading` all count from the same day. Fails for a file that is no workbook.
 */
export async function readLastSheet(
  file: Blob,
  dateHeading: string,
  nameHeading: NameHeading = () => undefined,
): Promise<Record<string, unknown>[]> {
  const [{ read, utils }, bytes] = await Promise.all([import('@e965/xlsx'), file.arrayBuffer()])
  // The reader would take any text for a table.
  if (new TextDecoder().decode(bytes.slice(0, 2)) !== 'PK') throw new Error('Invalid source file.')
  const { Sheets, SheetNames, Workbook } = read(bytes, { dense: true })
  for (const [place, name] of [...SheetNames.entries()].toReversed()) {
    if (Workbook?.Sheets?.[place]?.Hidden) continue
    const sheet = Sheets[name]!
    const cells = Array.from((sheet['!data'] ?? []) as (Cells | undefined)[], (row) => row ?? [])
    for (const row of cells) row.forEach(keepShown)
    fillMerged(cells, sheet['!merges'])
    const top = findHeadings(cells, nameHeading)
    if (top < 0) continue
    const { e: end } = utils.decode_range(sheet['!ref'] ?? 'A1')
    const rows = utils
      .sheet_to_json<Record<string, unknown>>(sheet, {
        header: nameColumns(cells[top]!, nameHeading) as string[],
        range: { s: { r: top + 1, c: 0 }, e: end },
      })
      // Formulas that are copied down leave empty texts below the last row.
      .filter((row) => Object.values(row).some((value) => String(value).trim()))
    if (!rows.length) continue
    if (Workbook?.WBProps?.date1904)
      for (const row of rows) if (typeof row[dateHeading] === 'number') row[dateHeading] += from1904
    return rows
  }
  return []
}

const textOf = (cell: CellObject | undefined) => String(cell?.w ?? cell?.v ?? '').trim()

function findHeadings(cells: readonly Cells[], nameHeading: NameHeading): number {
  const known = cells.slice(0, mostAbove).map((row) => row.filter((cell) => nameHeading(textOf(cell))).length)
  const most = Math.max(...known)
  return most > 0 ? known.indexOf(most) : cells.findIndex((row) => row.some(textOf))
}

/**
 * The name of each column; one without a heading has none and is left out. Of two that stand for the same the one that is
 * headed so counts, or else the first.
 */
function nameColumns(headings: Cells, nameHeading: NameHeading): (string | undefined)[] {
  const written = Array.from(headings, textOf)
  const names = written.map((text) => nameHeading(text) ?? text)
  return names.map((name, place) => {
    if (!name) return undefined
    const exact = written.indexOf(name)
    return (exact < 0 ? names.indexOf(name) : exact) === place ? name : `${written[place]} ${place + 1}`
  })
}

/** A code or phone number that is a figure, yet stands there with zeros or letters in front, is read as it is shown. */
function keepShown(cell: CellObject | undefined): void {
  if (!cell) return
  const { t, v, w = '' } = cell
  if (t === 'n' && /^[\p{L}0][\p{L}\d -]+$/u.test(w) && Number(w.replace(/\D/g, '')) === v)
    Object.assign(cell, { t: 's', v: w })
}

/** What is merged down, such as a department beside its people, stands for each row that has something of its own. */
function fillMerged(cells: readonly Cells[], merges: readonly Range[] = []): void {
  const isUsed = cells.map((row) => row.some(textOf))
  for (const { s: top, e: end } of merges)
    for (let row = top.r + 1; row <= end.r && row < cells.length; row++)
      if (isUsed[row]) cells[row]![top.c] = cells[top.r]![top.c]
}
