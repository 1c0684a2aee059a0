/**
 * Between instants, in milliseconds since 1970, and what the clock on a wall shows. A zone is a name such as
 * "Asia/Kuala_Lumpur" or an offset such as "+07:00".
 */

const minute = 60_000
const day = 86_400_000

/** The whole minute of an instant or its ISO text, as sheets count it; NaN for no time. */
export const startOfMinute = (time: string | number | null | undefined): number =>
  Math.floor(new Date(time ?? Number.NaN).getTime() / minute) * minute

/**
 * The instant at which a zone's clocks show so many minutes after the midnight that begins a date. An hour comes twice as
 * they are put back: then one of the `known` whole minutes is meant, else the first. What they leave out as they are put
 * forward comes as long after that as if they weren't.
 */
export function instantAt(zone: string, date: string, minutes: number, known: readonly number[] = []): number {
  const shown = Date.parse(date) + minutes * minute
  const first = shown - offsetAt(zone, shown - day)
  const offset = offsetAt(zone, first)
  const at = offsetAt(zone, shown - offset) === offset ? shown - offset : first
  const isMeant = (one: number) => Math.abs(one - at) < day && one + offsetAt(zone, one) === shown
  return known.includes(at) ? at : (known.find(isMeant) ?? at)
}

/** Date and time of day, "HH:mm:ss", that a zone's clocks show at an instant. */
export function wallAt(zone: string, instant: number): { date: string; time: string } {
  const shown = new Date(instant + offsetAt(zone, instant)).toISOString()
  return { date: shown.slice(0, 10), time: shown.slice(11, 19) }
}

/** The date that it is in a zone at an instant. */
export const dayAt = (zone: string, instant: number): string => wallAt(zone, instant).date

/** What a zone's clocks show at an instant, as "YYYY-MM-DD HH:mm". */
export const minuteAt = (zone: string, instant: number): string =>
  new Date(instant + offsetAt(zone, instant)).toISOString().slice(0, 16).replace('T', ' ')

/** The instant at which they show such a text, as `instantAt` tells it; NaN for any other text. */
export function instantOfMinute(zone: string, shown: string, known?: readonly number[]): number {
  const [, date = '', hours, minutes] = /^(\d{4}-\d\d-\d\d) ([01]\d|2[0-3]):([0-5]\d)$/.exec(shown) ?? []
  return Number.isNaN(Date.parse(date))
    ? Number.NaN
    : instantAt(zone, date, Number(hours) * 60 + Number(minutes), known)
}

/** Whether a text is an offset from UTC that a device may have. */
export const isOffset = (zone: string): boolean => /^[+-](0\d|1[0-4]):[0-5]\d$/.test(zone)

/** Offsets of whole UTC days without a change of the clocks: asking `Intl` takes a hundred times as long. */
const known = new Map<string, Map<number, number>>()

function offsetAt(zone: string, instant: number): number {
  if (isOffset(zone)) return readOffset(zone)
  if (!known.has(zone)) known.set(zone, new Map())
  const [offsets, days] = [known.get(zone)!, Math.floor(instant / day)]
  if (!offsets.has(days)) {
    const offset = askOffset(zone, days * day)
    if (offset !== askOffset(zone, (days + 1) * day)) return askOffset(zone, instant)
    offsets.set(days, offset)
  }
  return offsets.get(days)!
}

const formats = new Map<string, Intl.DateTimeFormat>()

/** Counted from a date's parts, since browsers write whole dates and offsets each in their own way. */
function askOffset(timeZone: string, instant: number): number {
  if (!formats.has(timeZone))
    formats.set(timeZone, new Intl.DateTimeFormat('en-u-ca-gregory-nu-latn', { timeZone, hourCycle: 'h23', ...digits }))
  const parts = Object.fromEntries(
    formats
      .get(timeZone)!
      .formatToParts(instant)
      .map(({ type, value }) => [type, Number(value)]),
  )
  const shown = Date.UTC(parts.year!, parts.month! - 1, parts.day, parts.hour, parts.minute, parts.second)
  return shown - Math.floor(instant / 1000) * 1000
}

const digits = {
  year: 'numeric',
  month: 'numeric',
  day: 'numeric',
  hour: 'numeric',
  minute: 'numeric',
  second: 'numeric',
} as const

function readOffset(text: string): number {
  const [, sign, hours = 0, minutes = 0] = /([+-])(\d\d):(\d\d)/.exec(text) ?? []
  return (sign === '-' ? -1 : 1) * (Number(hours) * 60 + Number(minutes)) * minute
}
