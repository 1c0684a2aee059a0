import type { ReportTable } from '../screens/hranalytics/reportTable.ts'

export { addWorkedDays, workedDays } from '../../service/testing/addWorkedDays.ts'

/** The lines of a report, each as its texts between bars. */
export const readLines = ({ lines, foot }: ReportTable): string[] =>
  [...lines.map((line) => line.cells()), ...(foot ? [foot] : [])].map((cells) =>
    cells.map(({ text }) => text ?? '').join('|'),
  )
