import dayjs from 'dayjs'
import { spokenFormat } from '../../forms/spokenFormat.ts'

export type Tone = 'success' | 'warning' | 'error' | 'info' | 'accent' | 'muted'

/** A sign in a cell; the page knows its picture. */
export type Sign =
  'phone' | 'phoneCode' | 'keyPad' | 'stationCode' | 'place' | 'exit' | 'freeDay' | 'workDay' | 'person' | 'search'

/** Texts are translated already, and never markup. */
export interface Cell {
  text?: string | number | null
  /** The text on a phone. */
  brief?: string
  /** Left out on phones, as its column is. */
  isSpared?: boolean
  /**
   * What the text is to a spreadsheet: a length of time, "07:45", which it can sum, or a code or name, which it leaves as
   * it is. All else it reads.
   */
  kind?: 'length' | 'text'
  /** The day that the text tells, "2026-12-31", which spreadsheets can sort by. */
  day?: string
  /** Columns and rows that it covers. */
  span?: number
  rows?: number
  /** In the body: a cell above covers this one. */
  isCovered?: boolean
  align?: 'center' | 'right'
  /** Tells whose line it is, and so stays in view while the columns scroll. */
  isPinned?: boolean
  tone?: Tone
  /** "first" and "second" tell the shifts apart, "shaded" marks a missing time, "label" a status. */
  ground?: 'first' | 'second' | 'shaded' | 'label'
  sign?: Sign
  /** What the sign or the picture means. */
  hint?: string
  /** Address of a thumbnail. */
  picture?: string
  /** Makes the cell a button. */
  press?: () => void
  /** Makes the cell a button that opens these lines; it can't be pressed without any. */
  popOver?: readonly string[]
  /** For a button that opens the lines beneath its own. */
  isOpen?: boolean
}

/** One row of the body. Its cells are worked out only when it is drawn. */
export interface Line {
  kind?: 'band' | 'sum' | 'detail' | 'leave'
  cells: () => Cell[]
}

/** A heading with those beneath it. Only the lowest are columns. */
export interface Heading extends Pick<Cell, 'text' | 'align' | 'isPinned' | 'ground' | 'sign' | 'hint'> {
  /** Pixels; 60 when absent. */
  width?: number
  /** Pixels on a phone; 0 leaves the column out there. */
  narrow?: number
  below?: readonly Heading[]
}

/** A report as the page, the printout and the spreadsheet show it. */
export interface ReportTable {
  headings: readonly Heading[]
  lines: readonly Line[]
  foot?: Cell[]
}

/** A heading whose column takes one cell of each row. */
export interface Column<Row> extends Heading {
  below?: readonly Column<Row>[]
  cell?: (row: Row, place: number) => Cell
}

/** The lowest headings, from left to right. */
export const leavesOf = <H extends Heading>(headings: readonly H[]): H[] =>
  headings.flatMap((heading) => (heading.below ? leavesOf(heading.below as H[]) : [heading]))

/** The rows of the head: each heading spans its own columns, and one without others beneath reaches the bottom. */
export function headOf(headings: readonly Heading[]): Cell[][] {
  const levels: (readonly Heading[])[] = []
  for (let level = headings; level.length; level = level.flatMap(({ below = [] }) => below)) levels.push(level)
  return levels.map((level, depth) =>
    level.map(({ below, ...cell }) =>
      below ? { align: 'center', ...cell, span: leavesOf(below).length } : { ...cell, rows: levels.length - depth },
    ),
  )
}

/** Answers the function that makes a row's line under these columns. */
export function lineUnder<Row>(columns: readonly Column<Row>[]): (row: Row, place: number) => Line {
  const leaves = leavesOf(columns)
  return (row, place) => ({
    cells: () =>
      leaves.map(({ cell, align, isPinned, narrow }) => ({
        align,
        isPinned,
        isSpared: narrow === 0,
        ...cell?.(row, place),
      })),
  })
}

/** The cells of a line on a phone. */
export const spare = (cells: readonly Cell[]): Cell[] =>
  cells.filter(({ isSpared }) => !isSpared).map((cell) => ({ ...cell, text: cell.brief ?? cell.text }))

/** The line that names a group, across all columns. */
export const band = (text: string, span: number): Line => ({ kind: 'band', cells: () => [{ text, span }] })

/** Sorts groups of days, the earliest first. */
export const byDay = ([one]: [string, unknown], [other]: [string, unknown]): number => (one < other ? -1 : 1)

/** A day of the wire, which no zone moves. */
export const showDay = (day: string, format: string): string => dayjs(day.slice(0, 10)).format(spokenFormat(format))
