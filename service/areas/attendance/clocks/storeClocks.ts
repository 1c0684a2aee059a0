import { dayAt } from '../../../../common/rules/wallClock.ts'
import type { Call } from '../../../core/call.ts'
import { fixed, names, Slot, sql } from '../../../database/sql.ts'
import { findSetAside, followEmployment } from '../schedules/followEmployment.ts'
import { refileDays } from './refileDays.ts'
import type { StoredClock } from './sheetRecords.ts'
import type { WorkedDay } from './workOutSheets.ts'

export interface NewClock {
  employee: number
  /** Milliseconds since 1970; whole seconds are kept. */
  at: number
  /** Its road: one of the choices of `clock_type`. */
  from: number
  /** Degrees; 0, 0 is no position. */
  latitude?: number
  longitude?: number
  device?: string
  station?: string
  isFaceMatch?: boolean
  /** Path of a stored photo that nobody needs to compare with the registered face. */
  picture?: string
  /** A missed clock that was approved: it replaces a time set by hand. */
  isApproved?: boolean
}

/** A stored clock with its day's sheet and clocks. */
export interface FiledClock extends WorkedDay {
  clock: StoredClock
}

/** Stores clocks and files them, and answers each in its place. An employee's instant is stored only once. */
export async function storeClocks(call: Call, clocks: readonly NewClock[]): Promise<FiledClock[]> {
  if (!clocks.length) return []
  const { db, session } = call
  const rows = clocks.map((clock) => toRow(clock, session.userNo))
  const days = clocks.map(({ employee, at, isApproved }) => ({
    employee,
    date: dayAt(session.company.timeZone, at),
    approved: isApproved ? Math.floor(at / 1000) * 1000 : undefined,
  }))
  // Sent together, and carried out in this order.
  const storing = [
    db.run(insert(JSON.stringify(rows))),
    ...rows.flatMap((row, place) => (clocks[place]!.isApproved ? db.run(giveBack(row)) : [])),
  ]
  const [refiled, setAside] = await Promise.all([refileDays(call, days), findSetAside(call, days), ...storing])
  // Whoever has clocked works here after all, and has his plans again.
  if (setAside.length) await followEmployment(call, setAside)
  const worked = setAside.length ? await refileDays(call, days) : refiled
  const filed = new Map<string, FiledClock>()
  for (const day of worked)
    for (const clock of day.clocks) filed.set(keyOf(clock.clock_empid, clock.at), { ...day, clock })
  return clocks.map(({ employee, at }) => filed.get(keyOf(employee, at))!)
}

const keyOf = (employee: number, at: number) => `${employee} ${Math.floor(at / 1000)}`

function toRow({ latitude = 0, longitude = 0, ...clock }: NewClock, userNo: number) {
  const instant = new Date(clock.at).toISOString()
  const place = latitude || longitude ? [latitude.toFixed(5), longitude.toFixed(5)] : undefined
  return {
    clock_empid: clock.employee,
    clock_date: instant.slice(0, 10),
    clock_time: instant.slice(11, 19),
    clock_type: clock.from,
    clock_location: place?.join(', '),
    clock_latitude: place?.[0],
    clock_longitude: place?.[1],
    clock_device: clock.device,
    clock_station: clock.station,
    clock_face_match: clock.isFaceMatch ? 1 : 0,
    clock_pict: clock.picture,
    clock_full_pict: clock.picture,
    clock_sys_last_mod_date: new Date(),
    clock_sys_last_mod_user: userNo,
  }
}

const columns = names(Object.keys(toRow({ employee: 0, at: 0, from: 0 }, 0)))
const insert = fixed(
  'insert clocks',
  sql`insert into thp_rawtimesheet (${columns})
    select ${columns} from json_populate_recordset(null::thp_rawtimesheet, ${new Slot(0)}::json)
      on conflict do nothing`,
)

/** An approved clock counts, even if its time was once taken away from a sheet. */
const giveBack = ({ clock_empid, clock_date, clock_time }: ReturnType<typeof toRow>) =>
  sql`update thp_rawtimesheet set clock_is_moved = 0, clock_id = null where clock_is_moved = 1
    and clock_empid = ${clock_empid} and clock_date = ${clock_date} and clock_time = ${clock_time}`
