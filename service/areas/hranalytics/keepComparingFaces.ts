import type { Company, Service } from '../../core/call.ts'
import { logFault } from '../../core/logFault.ts'
import { SideProcess } from '../../core/SideProcess.ts'
import { sql } from '../../database/sql.ts'
import { photoArrivals } from '../attendance/clocks/givePicture.ts'
import { smallestFirst } from '../companies/smallestFirst.ts'
import { readStored } from '../files/fileStore.ts'

/** Faces farther apart are those of two people. */
const mostDistance = 0.6

/** Milliseconds until a company whose comparison failed has its next turn. */
const retryTime = 60_000

/**
 * Compares every clock's photo with its employee's registered picture: those that a stop left waiting, then each as it
 * arrives. The companies take turns, one clock each.
 */
export function keepComparingFaces(service: Service): void {
  const comparer = new SideProcess('areas/hranalytics/faceProcess.js', { time: 300_000 })
  const waiting = new Set<Company>()
  let isWorking = false
  const work = async () => {
    isWorking = true
    for (const company of waiting) {
      waiting.delete(company)
      try {
        const compare = () => compareNext(service, company, comparer)
        if (await service.database.alone(`faces ${company.id}`, compare)) waiting.add(company)
      } catch (error) {
        if (service.database.isClosed) return
        logFault('Faces could not be compared', error, { company })
        if (service.companies.find(company.id)) setTimeout(wake, retryTime, company).unref()
      }
    }
    isWorking = false
  }
  const wake = (company: Company) => {
    waiting.add(company)
    if (!isWorking) void work()
  }
  photoArrivals.on('arrived', wake)
  smallestFirst(service)
    .then((companies) => companies.forEach(wake))
    .catch((error: unknown) => service.database.isClosed || logFault('The companies could not be read', error))
}

interface DueClock {
  clock_no: number
  /** Paths of the company's own files; a column of files can hold any text. */
  registered: string | null
  photo: string | null
}

/** False when no clock waits. No transaction stays open while the faces are compared. */
async function compareNext(service: Service, { id, schema }: Company, comparer: SideProcess): Promise<boolean> {
  const clock = await service.database.transaction(schema, (db) =>
    db.row<DueClock>(sql`select clock_no,
        (select path from kestrova.files where path = emp_picture1 and company_id = ${id}) as registered,
        (select path from kestrova.files where path = clock_pict and company_id = ${id}) as photo
      from thp_rawtimesheet join thp_employee on emp_id = clock_empid
      where clock_face_due = 1 order by clock_no limit 1`),
  )
  if (!clock) return false
  const read = async (path: string | null) => (path ? readStored(service, { path }).catch(() => null) : null)
  const [registered, photo] = [await read(clock.registered), await read(clock.photo)]
  const isSameFace = async () => {
    const { distance } = await comparer.run<{ distance: number | null }>([registered, photo])
    return distance !== null && distance <= mostDistance
  }
  const isDoubtful = registered !== null && !(photo && (await isSameFace()))
  await service.database.transaction(schema, (db) =>
    db.run(sql`with done as (update thp_rawtimesheet set clock_face_due = 0
        where clock_no = ${clock.clock_no} and clock_face_due = 1 returning clock_empid, clock_no)
      insert into thp_face_warning (emp_id, raw_time_id, face_warning_sys_last_mod_date)
      select clock_empid, clock_no, now() from done where ${isDoubtful} on conflict do nothing`),
  )
  return true
}
