/*
 * Answers the calls of ExtendedEmployee and ExtendedEmployeeFaces: the employees that isWorking
 * lets through, one employee's picture as a thumbnail, and the face samples stored for an employee
 * code.
 */
import type {
  ExtendedEmployee,
  ExtendedEmployeeFaces,
  FaceSample,
  StationEmployee,
} from '../../../../common/actions/attendance/clocks/employee.ts'
import { notFound } from '../../../core/appError.ts'
import type { Handlers } from '../../../core/call.ts'
import { sql } from '../../../database/sql.ts'
import { readThumbnail } from '../../files/fileStore.ts'
import { findByCodes, isWorking } from './findEmployees.ts'

export const clockEmployeeHandlers: Handlers<typeof ExtendedEmployee> = {
  getEmployeeList: async ({ db }) => ({
    data: await db.rows<StationEmployee>(sql`select emp_id, emp_code, emp_firstname, emp_lastname, emp_nicname
      from thp_employee where ${isWorking} order by emp_code`),
  }),

  async getEmployeeFaceRegis(call, { emp_id }) {
    const employee = await call.db.row<{ emp_picture1: string | null }>(
      sql`select emp_picture1 from thp_employee where emp_id = ${emp_id} and emp_sys_delete_flag = 0`,
    )
    // Reached for an unknown emp_id and also for a row whose delete flag is set; an employee
    // without a picture goes on, with emp_picture1 null.
    if (!employee) throw notFound()
    return { emp_picture: await readThumbnail(call, employee.emp_picture1) }
  },
}

export const faceHandlers: Handlers<typeof ExtendedEmployeeFaces> = {
  async getSamplesByEmployeeCode({ db }, { emp_code }) {
    // An unknown code becomes null here, and as emp_id = null holds for no row in SQL, the answer
    // is an empty list of samples, not notFound.
    const employee = (await findByCodes(db, [emp_code]))(emp_code) ?? null
    return {
      samples: await db.rows<FaceSample>(
        sql`select face_shape, nose_shape from thp_employee_face where emp_id = ${employee} and uf_sys_delete_flag = 0`,
      ),
    }
  },
}
