import { action, type InputOf, type } from '../action.ts'
import type { DataReply, SearchReply } from '../replies.ts'
import { reportRoutes } from './reportRoutes.ts'

const search = {
  emp_id: 'integers?',
  dateFrom: 'date?',
  dateTo: 'date?',
  /** 1 finds the dismissed warnings; those that stand when absent. */
  delete_flag: 'flag?',
  branchId: 'integers?',
  departmentId: 'integers?',
} as const

export type WarningSearch = InputOf<typeof search>

/** The employee's title and the time of the clock come under two names each: the listing's and the review's. */
export interface WarningRow {
  face_warning_id: number
  emp_id: number
  raw_time_id: number
  emp_title: string
  raw_datetime: string
  _display_emp_id: string
  _display_raw_time_id: string
  face_warining_sys_last_mod_date: string | null
  face_warning_sys_delete_flag: number
}

const right = { routes: reportRoutes.faceWarnings }
const deciding = { path: '/api/FaceWarning/:face_warning_id', right: { ...right, write: true } } as const
const stepping = { method: 'GET', right, input: { faceWarnId: 'integer', params: search } } as const

/** In place of the standard actions: a dismissed warning is still found, and can stand again. Newest clock first. */
export const FaceWarning = {
  search: action({
    method: 'POST',
    path: '/api/FaceWarning/',
    right,
    input: { ...search, limit: 'integer?', offset: 'integer?' },
    reply: type<SearchReply<WarningRow>>(),
  }),
  export: action({
    method: 'POST',
    path: '/api/FaceWarning/Export',
    right,
    input: { ...search, attributes: 'texts?' },
    reply: type<DataReply<Record<string, unknown>>>(),
  }),
  /** It was the same person. */
  delete: action({ ...deciding, method: 'DELETE', input: { face_warning_id: 'integer' }, reply: type<WarningRow>() }),
  update: action({
    ...deciding,
    method: 'PUT',
    input: { face_warning_id: 'integer', face_warning_sys_delete_flag: 'flag' },
    reply: type<WarningRow>(),
  }),
}

/** The `statusText` of the 404 that answers a step beyond the first or the last warning. */
export const endOfList = 'End of list'

export const ExtendedFaceWarning = {
  getRowPrev: action({ ...stepping, path: '/api/FaceWarning/Prev/:faceWarnId/:params', reply: type<WarningRow>() }),
  getRowNext: action({ ...stepping, path: '/api/FaceWarning/Next/:faceWarnId/:params', reply: type<WarningRow>() }),
}

type Picture = { data: number[] } | null

/** The call of `ExtendedRawTimeSheet` that gives a warning's two pictures, and how many warnings the search finds. */
export const warningPictures = {
  getTimeSheetPicture: action({
    ...stepping,
    path: '/api/RawTimeSheet/GET/Picture/:faceWarnId/:rawId/:params',
    input: { ...stepping.input, rawId: 'integer' },
    reply: type<{ emp_picture: Picture; raw_picture: Picture; rows: number }>(),
  }),
}
