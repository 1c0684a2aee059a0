/*
 * Makes up clock records for each employee from the stored plans: working days become timed
 * shifts, shifts become instants, and the instants of one shift share a place, a device and a way
 * of clocking. One Chance object, made from the employee's id, is handed through all the steps for
 * that person.
 */
import { clockFrom } from '../../../../common/actions/attendance/clocks/timeSheet.ts'
import { addDays } from '../../../../common/rules/businessDays.ts'
import { dayTypes } from '../../../../common/rules/plan.ts'
import { type TimedShift, timedShifts } from '../../../../common/rules/timedShifts.ts'
import { type NewClock, storeClocks } from '../../../areas/attendance/clocks/storeClocks.ts'
import { readPlans } from '../../../areas/attendance/schedules/storedPlans.ts'
import { keepFile } from '../../../areas/files/fileStore.ts'
import type { Call } from '../../../core/call.ts'
import { sql } from '../../../database/sql.ts'
import { Chance } from '../../sales/chance.ts'
import { drawPortrait } from './drawPortrait.ts'

type Position = readonly [latitude: number, longitude: number]

/**
 * Keyed by cb_code. chooseRoad looks a branch up without a fallback, so every branch with
 * employees needs an entry here, or taking its position apart throws.
 */
const branches: Readonly<Record<string, Position>> = {
  HQ: [3.15785, 101.71165],
  KLG: [3.04492, 101.44556],
  SRJ: [3.07384, 101.51835],
  PNG: [5.41413, 100.32875],
  HDY: [7.00865, 100.47469],
}

/** Where the salesmen of the head office begin a day on the road. */
const customers: readonly Position[] = [
  [2.72971, 101.93811],
  [4.59748, 101.09011],
  [2.18959, 102.25009],
  [3.80774, 103.326],
]

interface Person {
  emp_id: number
  emp_code: string
  emp_gender: string
  emp_salesman: number
  cb_code: string
}

/** Everyone's clocks of the last ninety days up to now; `share` shortens them to no less than two weeks. */
export async function addClocks(call: Call, today: string, share: number): Promise<void> {
  const people = await call.db.rows<Person>(sql`select emp_id, emp_code, emp_gender, emp_salesman, cb_code
    from thp_employee join py_companybranchmst on cb_no = emp_branchid order by emp_code`)
  // A share of 1 gives 90 days and 0.5 gives 45; 0.1 would give 9 and is raised to 14.
  const first = addDays(today, -Math.max(14, Math.round(90 * share)))
  for (const person of people) {
    const chance = new Chance(person.emp_id * 7919)
    const bytes = drawPortrait(person.emp_id, person.emp_gender === 'F')
    const portrait = await keepFile(call, {
      name: 'portrait.png',
      bytes,
      thumbnail: bytes,
      extension: 'png',
      mimeType: 'image/png',
    })
    if (person.emp_code === 'E022')
      await call.db.run(sql`update thp_employee set emp_picture1 = ${portrait} where emp_id = ${person.emp_id}`)
    // About one working day in forty is left without clocks, as if the person were absent. The day
    // type is tested first, so days off use up no draw.
    const clocks = (await readPlans(call, [person.emp_id], first, today))
      .filter((plan) => plan.ws_day_type1 === dayTypes.work && !chance.happens(0.025))
      .flatMap((plan) => timedShifts(plan, call.session.company.timeZone))
      .flatMap((shift) => {
        const road = chooseRoad(person, portrait, chance)
        return timesOf(shift, person, chance).map((at) => ({ ...road, employee: person.emp_id, at }))
      })
    // The plans include today, so a shift still running, or a night shift that ends tomorrow,
    // yields instants to come; these are dropped.
    await storeClocks(
      call,
      clocks.filter(({ at }) => at < Date.now()),
    )
  }
}

function timesOf({ early, work, overtime, rest }: TimedShift, { emp_id }: Person, chance: Chance): number[] {
  // The bounds are minutes and may be negative: -14 and -1 become -840 and -60 seconds, a clock
  // between 14 minutes and one minute before the instant.
  const near = (instant: number, from: number, to: number) => instant + chance.between(from * 60, to * 60) * 1000
  // Ids that leave 3 when divided by 7, such as 3, 10 and 17, belong to people who are often late.
  const isLate = chance.happens(emp_id % 7 === 3 ? 0.25 : 0.05)
  const begin = (early ?? work).start
  const times = [isLate ? near(begin, 3, 40) : near(begin, -14, -1)]
  if (rest && emp_id % 5 === 1) times.push(near(rest.start, 0, 6), near(rest.end, -6, 1))
  // These shifts keep their first clocks but have no clock at the end.
  if (chance.happens(0.02)) return times
  if (overtime && chance.happens(0.12)) {
    if (chance.happens(0.5)) times.push(near(work.end, 0, 2), near(overtime.start, 3, 5))
    // Whoever stays for overtime may leave up to 70 minutes before its planned end; the return
    // replaces the usual clock at the end of work.
    return [...times, near(overtime.end, -70, 5)]
  }
  // Overtime that follows the shift at once begins with its first minute.
  const lingers = overtime?.start === work.end ? 1 : 12
  return [...times, chance.happens(0.03) ? near(work.end, -50, -10) : near(work.end, 0, lingers)]
}

function chooseRoad(person: Person, picture: string, chance: Chance): Omit<NewClock, 'employee' | 'at'> {
  const isAway = person.emp_salesman && person.cb_code === 'HQ' && chance.happens(0.2)
  const [latitude, longitude] = isAway ? chance.pick(customers) : branches[person.cb_code]!
  const phone = { latitude, longitude, device: `PHONE-${person.emp_code}` }
  const station = { latitude, longitude, device: '00-00-00-00-00-00' }
  const roads = [
    { ...phone, from: clockFrom.photo, picture },
    { ...phone, from: clockFrom.stationCode, station: '1' },
    { ...station, from: clockFrom.keyIn, picture },
    { ...station, from: clockFrom.phoneCode },
  ]
  // The weights follow the order of the list above, so both must change together: 45 in 100 use
  // the station code. Someone away always takes the first entry, a photo from the phone.
  return roads[isAway ? 0 : chance.weigh([25, 45, 27, 3])]!
}
