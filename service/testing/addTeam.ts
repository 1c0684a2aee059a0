import type { Row } from '../core/call.ts'
import type { Caller } from './openTestService.ts'

export interface Team {
  /** Code of the department and of its branch; the members' codes are this with "-1", "-2" and so on. */
  code: string
  deptId: number
  branch: number
  ids: number[]
}

type Admin = Pick<Caller, 'get' | 'put'>

let teams = 0

/**
 * A department and a branch of their own, with employees who have no plans yet. A member's `week` and `week2` are the
 * codes of his week patterns.
 */
export async function addTeam(admin: Admin, members: readonly Row[]): Promise<Team> {
  const code = `T${process.pid}X${++teams}`
  const create = async (entity: string, record: Row) => {
    const { status, body } = await admin.put(`/api/${entity}/`, record)
    if (status !== 200) throw new Error(`${entity}: ${JSON.stringify(body)}`)
    return body
  }
  const { dept_id } = await create('Department', { dept_code: code, dept_deptname: `Team ${code}` })
  const { cb_no } = await create('EmployeeBranch', { cb_code: code, cb_name1: `Branch ${code}`, cb_active: 1 })
  const weeks: Row[] = (await admin.get('/api/SelectOptions/WeeklyPattern')).body.data
  const weekOf = (wanted: unknown) => weeks.find(({ wpd_code }) => wpd_code === wanted)?.wpd_id
  const ids: number[] = []
  for (const { week, week2, ...member } of members) {
    const { emp_id } = await create('Employee', {
      emp_code: `${code}-${ids.length + 1}`,
      emp_firstname: 'Member',
      emp_deptid: dept_id,
      emp_branchid: cb_no,
      emp_workpattern_day: weekOf(week),
      emp_workpattern_day2: weekOf(week2),
      ...member,
    })
    ids.push(emp_id)
  }
  return { code, deptId: dept_id, branch: cb_no, ids }
}
