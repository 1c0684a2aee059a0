import type { FastifyRequest } from 'fastify'
import { RoleControl } from '../../common/actions/access/roleControl.ts'
import { ExtendedEmployee } from '../../common/actions/attendance/clocks/employee.ts'
import { ExtendedTimeAttendance } from '../../common/actions/attendance/clocks/timeAttendance.ts'
import { ExtendedTimeSheet } from '../../common/actions/attendance/clocks/timeSheet.ts'
import { FileUpload } from '../../common/actions/files/fileUpload.ts'

const calls = [
  ExtendedEmployee.getEmployeeList,
  ExtendedTimeAttendance.getQRImage,
  ExtendedTimeSheet.create,
  ExtendedTimeSheet.setRawTimeSheetPicture,
  FileUpload.upload,
  RoleControl.getRoute,
].map(({ method, path }) => `${method} ${path}`)

/** Whether a clock station makes this call. Everything else is its user's own, and he may have logged out since. */
export const isStationCall = ({ method, routeOptions, params }: FastifyRequest): boolean =>
  calls.includes(`${method} ${routeOptions.url}`) ||
  (method === 'GET' && (params as { entity?: string }).entity === 'QelSetting')
