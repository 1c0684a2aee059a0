/*
 * Turns stored plans of a period into one mail per employee and later reports how those mails
 * fared. The first step picks the readers, writes their letters, stores them under a shared batch
 * number and starts the sending only after the commit. The second step takes that batch number and
 * polls the message table until no mail in it is new or the patience runs out. Names of people
 * without an address, refused or kept go back to the caller.
 */
import { randomUUID } from 'node:crypto'
import { setTimeout as pause } from 'node:timers/promises'
import type {
  Mailing,
  MailingOutcome,
  NamedEmployee,
} from '../../../../common/actions/attendance/schedules/scheduleRows.ts'
import { employeeDisplayName } from '../../../../common/rules/employeeNames.ts'
import { Beforehand, type Call } from '../../../core/call.ts'
import { sql } from '../../../database/sql.ts'
import { employeeName } from '../../../entities/namesakes.ts'
import { addressOfEmployee } from '../../access/addressOfEmployee.ts'
import { isHeldUp, keepMessages } from '../../access/keepMessages.ts'
import { sendKept } from '../../access/sendKept.ts'
import type { Period } from './periods.ts'
import { readApprovedLeave } from './readApprovedLeave.ts'
import { employeesOf, readPlans } from './storedPlans.ts'
import { writePlanMail } from './writePlanMail.ts'

type Reader = Omit<NamedEmployee, 'emp_code'> & { name: string; address: string | null }

/** Milliseconds that a planner waits for the mail server's answers. */
const patience = 15_000

/**
 * Mails each of some employees his own days of a period, once these are stored, or that all of them were removed. The
 * mails are stored with the plans, so none is lost.
 */
export async function mailPlans(call: Call, employeeIds: readonly number[], period: Period): Promise<Mailing> {
  const { db, service, session, language } = call
  const { company, userNo: sender } = session
  const [from, to] = period
  const plans = await readPlans(call, employeeIds, from, to)
  const leaves = await readApprovedLeave(call, employeeIds, from, to)
  // A reader either still has a plan in the period or has a removed one (flag 1) that he was not
  // told of. Someone with neither gets no mail, even if his number was passed in.
  const readers = await db.rows<Reader>(sql`
    select emp_id, emp_firstname, emp_lastname, emp_nicname, ${employeeName} as name, ${addressOfEmployee} as address
    from thp_employee where emp_id = any(${employeeIds}) and (emp_id = any(${employeesOf(plans)}) or exists (
      select from thp_workschedule
      where ws_employee = emp_id and ws_date between ${from} and ${to} and ws_sys_delete_flag = 1
        and ws_loss_told is distinct from 1))
    order by emp_code`)
  const batch = randomUUID()
  // Whoever sends a period that is over wants it to arrive all the same.
  const goodUntil = sql`greatest((${to}::date + 1)::timestamp at time zone ${company.timeZone}, now() + interval '1 hour')`
  const letters = readers.flatMap((reader) => {
    const { emp_id: person, name, address } = reader
    if (!address) return []
    const days = plans.filter(({ ws_employee }) => ws_employee === person)
    const free = leaves.filter(({ aprq_emp_request }) => aprq_emp_request === person)
    const mail = writePlanMail(language, name, period, days, free, company.name)
    // The mail stays good until midnight after the last date in the company's time zone: a period
    // to 2024-05-31 gives 2024-06-01 00:00. If that is less than an hour ahead or past, one hour
    // from now counts instead.
    return {
      kind: 'plans' as const,
      company,
      person,
      about: `${from} to ${to}`,
      sender,
      batch,
      goodUntil,
      message: { name: employeeDisplayName(reader), to: address, ...mail },
    }
  })
  await keepMessages(call, letters)
  // Only those who got a letter are marked as told. Whoever has no address stays unmarked, so a
  // later mailing of the period selects him again.
  await db.run(sql`update thp_workschedule set ws_loss_told = 1
    where ws_employee = any(${letters.map(({ person }) => person)}) and ws_date between ${from} and ${to}
      and ws_sys_delete_flag = 1`)
  db.afterCommit(() => void sendKept(service))
  const unreached = await nameEmployees(
    call,
    readers.flatMap(({ emp_id, address }) => (address ? [] : emp_id)),
  )
  return { batch, mails: letters.length, unreached }
}

/** Waits until each of the mails that were handed over together has been tried. */
export const awaitMailing = ({ service, session }: Call, batch: string): Beforehand => {
  // Company and sender are part of the condition, so a batch number of somebody else finds no
  // rows.
  const read = () =>
    service.database.rows<{ person: number; is_new: boolean; is_refused: boolean }>(sql`
      select person, tries = 0 and not is_refused and not ${isHeldUp} as is_new, is_refused from kestrova.messages one
      where batch = ${batch} and company_id = ${session.company.id} and sender = ${session.userNo}`)
  return new Beforehand(
    async () => {
      const end = Date.now() + patience
      let mails = await read()
      // An unknown or empty batch ends the loop at once, since there is nothing new in it.
      while (mails.some(({ is_new }) => is_new) && Date.now() < end) {
        await pause(100)
        mails = await read()
      }
      return mails
    },
    async (call, mails: Awaited<ReturnType<typeof read>>): Promise<MailingOutcome> => {
      // Mails that are still untried when the wait ends are not refused, so their readers are
      // named under kept.
      const name = (isRefused: boolean) =>
        nameEmployees(
          call,
          mails.flatMap(({ person, is_refused }) => (is_refused === isRefused ? person : [])),
        )
      return { refused: await name(true), kept: await name(false) }
    },
  )
}

async function nameEmployees({ db }: Call, ids: readonly number[]): Promise<string[]> {
  if (!ids.length) return []
  const people = sql`from thp_employee where emp_id = any(${ids}) order by emp_code`
  return (await db.rows<{ name: string }>(sql`select ${employeeName} as name ${people}`)).map(({ name }) => name)
}
