import dayjs, { type Dayjs } from 'dayjs'

/** A point in time: ISO 8601 text with or without a zone, or a date. */
type Instant = string | Date | null | undefined

const twoDigits = (value: number) => String(value).padStart(2, '0')

/** Time arithmetic of attendance: minutes as texts, spans, and the split of a day into worked time and overtime. */
export const timeStampFormat = {
  /** Minutes as "1h 30m", or with mode "time" as "01:30". No minutes give the empty text, or null. */
  convertTo(minutes: number | string | null | undefined, mode: string = 'default'): string | null | undefined {
    const total = Number(minutes)
    const hours = Math.floor(total / 60)
    const rest = Math.floor(total % 60)
    if (mode === 'time') return total ? `${twoDigits(hours)}:${twoDigits(rest)}` : null
    if (mode !== 'default') return undefined
    return total ? [hours && `${hours}h`, rest && `${rest}m`].filter(Boolean).join(' ') : ''
  },

  /**
   * Time from start to end as "08:10"; null when it is under a minute, negative, or can't be read. Left out stands for
   * now.
   */
  momentTimeDiff(start?: Instant | Dayjs, end?: Instant | Dayjs): string | null {
    const minutes = dayjs(end).diff(dayjs(start), 'minute')
    return minutes > 0 ? `${twoDigits(Math.floor(minutes / 60))}:${twoDigits(minutes % 60)}` : null
  },

  /** The regular worked time of a day, or with mode true its overtime. A shift may end on the next morning. */
  workedTimeDiff(
    checkIn: Instant,
    checkOut: Instant,
    regularStart: Instant,
    regularEnd: Instant,
    overtimeStart: Instant,
    overtimeEnd: Instant,
    options?: { mode?: boolean },
  ): string | null | undefined {
    const isOvertime = options?.mode === true
    const [start, end] = readSpan(checkIn, checkOut)
    const [shiftStart, shiftEnd] = readSpan(regularStart, regularEnd)
    const [extraStart, extraEnd] = readSpan(overtimeStart, overtimeEnd)
    if (shiftStart && shiftEnd && extraStart && extraEnd && start && end && !shiftEnd.isSame(extraStart)) {
      const done = start.add(Math.abs(shiftEnd.diff(shiftStart, 'hour')), 'hour')
      const shift = Math.abs(done.diff(extraStart, 'minute') + extraStart.minute())
      const paidFrom = extraStart.add(shift, 'minute')
      if (end.isAfter(paidFrom, 'second'))
        return timeStampFormat.momentTimeDiff(isOvertime ? paidFrom : start, isOvertime ? end : done)
    }
    return isOvertime ? undefined : timeStampFormat.momentTimeDiff(start ?? null, end ?? null)
  },
}

/** Both ends of a span; an end before its start lies on the next day. */
function readSpan(from: Instant, to: Instant): [start: Dayjs | undefined, end: Dayjs | undefined] {
  const [start, end] = [from, to].map((value) => (value && dayjs(value).isValid() ? dayjs(value) : undefined))
  return [start, start && end?.isBefore(start, 'second') ? end.add(1, 'day') : end]
}
