import type { CellObject } from '@e965/xlsx'

/** Days between the day 0 of most workbooks and that of those which count from 1904. */
const from1904 = 1462

/**
 * The rows of a workbook's last sheet, by the texts of its first row. Dates stay day numbers, which no time zone
 * shifts; those under `dateHeading` all count from the same day. `nameHeading` says what a heading stands for. Fails for
 * a file that is no workbook.
 */
export async function readLastSheet(
  file: Blob,
  dateHeading: string,
  nameHeading: (written: string) => string = (written) => written,
): Promise<Record<string, unknown>[]> {
  const [{ read, utils }, bytes] = await Promise.all([import('@e965/xlsx'), file.arrayBuffer()])
  // The reader would take any text for a table.
  if (new TextDecoder().decode(bytes.slice(0, 2)) !== 'PK') throw new Error('Invalid source file.')
  const { Sheets, SheetNames, Workbook } = read(bytes, { dense: true })
  const sheet = Sheets[SheetNames.at(-1)!]!
  for (const row of (sheet['!data'] ?? []) as (CellObject[] | undefined)[]) row?.forEach(keepZeros)
  const rows = utils
    .sheet_to_json<Record<string, unknown>>(sheet)
    // Formulas that are copied down leave empty texts below the last row.
    .filter((row) => Object.values(row).some((value) => String(value).trim()))
    .map((row) => renameKeys(row, nameHeading))
  if (Workbook?.WBProps?.date1904)
    for (const row of rows) if (typeof row[dateHeading] === 'number') row[dateHeading] += from1904
  return rows
}

/** Of two columns that stand for the same the first counts. */
const renameKeys = (row: Record<string, unknown>, nameOf: (key: string) => string) =>
  Object.fromEntries(
    Object.entries(row)
      .toReversed()
      .map(([key, value]) => [nameOf(key), value]),
  )

/** A code or phone number that the sheet holds as a figure, yet shows with zeros in front, is read as it is shown. */
function keepZeros(cell: CellObject): void {
  const { t, v, w = '' } = cell
  if (t === 'n' && /^0[\d -]+$/.test(w) && Number(w.replace(/\D/g, '')) === v) Object.assign(cell, { t: 's', v: w })
}
