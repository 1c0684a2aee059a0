/** The cell that covers a place of a table. It is drawn where it starts. */
export interface Place {
  cell: HTMLTableCellElement
  isStart: boolean
  /** Rows that the cell covers; those left out don't count. */
  rowSpan: number
}

/**
 * Which cell covers each row and column of a table. Rows marked "print-hidden" are left out; places beyond a short row
 * are empty.
 */
export function placeCells(table: HTMLTableElement): (Place | undefined)[][] {
  const lines = Array.from(table.rows).filter((line) => !line.hasAttribute('print-hidden'))
  const places: (Place | undefined)[][] = lines.map(() => [])
  for (const [top, line] of lines.entries()) {
    let left = 0
    for (const cell of line.cells) {
      while (places[top]![left]) left++
      const bottom = Math.min(top + cell.rowSpan, lines.length)
      for (let row = top; row < bottom; row++) {
        for (let column = left; column < left + cell.colSpan; column++)
          places[row]![column] = { cell, isStart: row === top && column === left, rowSpan: bottom - top }
      }
    }
  }
  const width = places.reduce((widest, line) => Math.max(widest, line.length), 0)
  return places.map((line) => Array.from({ length: width }, (_, column) => line[column]))
}
