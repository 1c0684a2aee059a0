/** What is planned for one period of a day. Times are "HH:mm", lengths "1h 30m"; what is missing is empty. */
export interface PlannedFigures {
  start: string
  end: string
  length: string
}

/** What a sheet shows in one period. Minutes that weren't measured are 0. */
export interface ActualFigures {
  in: string
  out: string
  /** "08:10 - Main gate"; empty without an address. */
  inLocation: string
  outLocation: string
  /** Those of the two that there are. */
  popOver: string[]
  isOutMissing: boolean
  /** The time's last changer is 0. */
  isInChanged: boolean
  isOutChanged: boolean
  lateMinutes: number
  late: string
  isLate: boolean
  workedMinutes: number
  /** Shown only with both clocks. */
  worked: string
  /** Fewer whole hours than planned. */
  isShort: boolean
  /** By how much he left before the planned end. */
  leftMinutes: number
  left: string
}

/** The sums of one period over a group of rows. */
export type GroupFigures = Record<'groupLate' | 'groupWorked' | 'groupLeft', string>

/** The same over all rows. */
export type TableFigures = Record<'allLate' | 'allWorked' | 'allLeft', string>

type Figures = PlannedFigures & ActualFigures & GroupFigures & TableFigures

/** Each figure's fields: in the early overtime, shift and overtime of the first shift, then of the second. */
// biome-ignore format: one line for each figure
const fields = {
  start: ['wsOtEarlyStart', 'wsNormalStart1', 'wsOtStart1', 'wsOtEarlyStart2', 'wsNormalStart2', 'wsOtStart2'],
  end: ['wsOtEarlyEnd', 'wsNormalEnd1', 'wsOtEnd1', 'wsOtEarlyEnd2', 'wsNormalEnd2', 'wsOtEnd2'],
  length: ['wsOtEarlyHours', 'wsNormalHours', 'wsOtHours', 'wsOtEarly2Hours', 'wsNormal2Hours', 'wsOt2Hours'],
  in: ['otEarlyCheckIn', 'checkIn', 'otCheckIn', 'otEarlyCheckIn2', 'checkIn2', 'otCheckIn2'],
  out: ['otEarlyCheckOut', 'checkOut', 'otCheckOut', 'otEarlyCheckOut2', 'checkOut2', 'otCheckOut2'],
  inLocation: ['otEarlyCheckInLocation', 'checkInLocation', 'otCheckInLocation',
    'otEarlyCheckIn2Location', 'checkIn2Location', 'otCheckIn2Location'],
  outLocation: ['otEarlyCheckOutLocation', 'checkOutLocation', 'otCheckOutLocation',
    'otEarlyCheckOut2Location', 'checkOut2Location', 'otCheckOut2Location'],
  popOver: ['otEarlyCheckPopOver', 'checkPopOver', 'otCheckPopOver',
    'otEarlyCheck2PopOver', 'check2PopOver', 'otCheck2PopOver'],
  isOutMissing: ['otEarlyCheckOutFlag', 'checkOutFlag', 'otCheckOutFlag',
    'otEarlyCheckOut2Flag', 'checkOut2Flag', 'otCheckOut2Flag'],
  isInChanged: ['elInBy', 'regInBy', 'otInBy', 'elIn2By', 'douInBy', 'otIn2By'],
  isOutChanged: ['elOutBy', 'regOutBy', 'otOutBy', 'elOut2By', 'douOutBy', 'otOut2By'],
  lateMinutes: ['earlyMins', 'regMins', 'otMins', 'early2Mins', 'douMins', 'ot2Mins'],
  late: ['earlyLate', 'regLate', 'otLate', 'early2Late', 'douLate', 'ot2Late'],
  isLate: ['earlyLateFlag', 'regLateFlag', 'otLateFlag', 'early2LateFlag', 'douLateFlag', 'ot2LateFlag'],
  workedMinutes: ['earlyIoHrs', 'regIoHrd', 'otIoHrs', 'early2IoHrs', 'douIoHrs', 'ot2IoHrs'],
  worked: ['earlyHours', 'regHours', 'otHours', 'early2Hours', 'douHours', 'ot2Hours'],
  isShort: ['earlyHrsFlag', 'regHrsFlag', 'otHrsFlag', 'early2HrsFlag', 'douHrsFlag', 'ot2HrsFlag'],
  leftMinutes: ['earlyLbp', 'regLbp', 'otLbp', 'early2OtLbp', 'douLbp', 'ot2Lbp'],
  left: ['earlyLbpFormat', 'regLbpFormat', 'otLbpFormat', 'early2OtLbpFormat', 'douLbpFormat', 'ot2LbpFormat'],
  groupLate: ['sumEarlyOtLate', 'sumRegLate', 'sumOtLate', 'sumEarlyOt2Late', 'sumDouLate', 'sumOt2Late'],
  groupWorked: ['sumEarlyOtHrs', 'sumRegHrs', 'sumOtHrs', 'sumEarlyOt2Hrs', 'sumDouHrs', 'sumOt2Hrs'],
  groupLeft: ['sumEarlyOtLbp', 'sumRegLbp', 'sumOtLbp', 'sumEarlyOt2Lbp', 'sumDouLbp', 'sumOt2Lbp'],
  allLate: ['earlyOtLate', 'regLate', 'otLate', 'earlyOt2Late', 'douLate', 'ot2Late'],
  allWorked: ['earlyOtHrs', 'regHrs', 'otHrs', 'earlyOt2Hrs', 'douHrs', 'ot2Hrs'],
  allLeft: ['earlyOtLbp', 'regLbp', 'otLbp', 'earlyOt2Lbp', 'douLbp', 'ot2Lbp'],
} as const satisfies Record<keyof Figures, readonly [string, string, string, string, string, string]>

/** The figures of all six periods side by side, each under its own field. */
export type FieldsOf<Some> = {
  [Figure in keyof Some & keyof Figures as (typeof fields)[Figure][number]]: Some[Figure]
}

/** Lays the figures of the six periods side by side. */
export const toFields = <Some extends Partial<Figures>>(periods: readonly Some[]) =>
  Object.fromEntries(
    periods.flatMap((figures, period) =>
      Object.entries(figures).map(([figure, value]) => [fields[figure as keyof Figures][period], value]),
    ),
  ) as FieldsOf<Some>

/** One period's figure in a row or among totals; nothing where it wasn't measured. */
export const figureOf = <Figure extends keyof Figures>(record: object, period: number, figure: Figure) =>
  (record as Record<string, Figures[Figure] | undefined>)[fields[figure][period]!]
