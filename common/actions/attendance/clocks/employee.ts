import { action, notOffered, type } from '../../action.ts'
import type { DataReply } from '../../replies.ts'
import { clockRoutes } from './clockRoutes.ts'

export interface StationEmployee {
  emp_id: number
  emp_code: string
  emp_firstname: string | null
  emp_lastname: string | null
  emp_nicname: string | null
}

/** Proportions of a face: nose top to chin by the face's width, and the nose's length by its width. */
export interface FaceSample {
  face_shape: number
  nose_shape: number
}

export const ExtendedEmployee = {
  /** Those who can clock, for a station to keep. */
  getEmployeeList: action({
    method: 'GET',
    path: '/api/Employee/EmployeeList',
    isRead: true,
    right: { routes: [clockRoutes.station], write: true },
    reply: type<DataReply<StationEmployee>>(),
  }),
  getEmployeeFaceRegis: action({
    method: 'GET',
    path: '/api/Employee/FaceRegistration/:emp_id',
    right: { routes: [clockRoutes.faces] },
    input: { emp_id: 'integer' },
    reply: type<{ emp_picture: { data: number[] } | null }>(),
  }),
}

export const ExtendedEmployeeFaces = {
  getSamplesByCurrentUser: notOffered('GET', '/api/EmployeeFaces/Samples/CurrentUser'),
  getSamplesByEmployeeCode: action({
    method: 'PUT',
    path: '/api/EmployeeFaces/Samples/EmployeeCode',
    isRead: true,
    right: { routes: [clockRoutes.station], write: true },
    input: { emp_code: 'text' },
    reply: type<{ samples: FaceSample[] }>(),
  }),
  search: notOffered('PUT', '/api/EmployeeFaces/Samples/EmployeeFaceList'),
}
