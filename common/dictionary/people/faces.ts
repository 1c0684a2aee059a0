import { stamps } from '../columns.ts'
import type { Table } from '../table.ts'

/** Proportions of a face, measured for comparison. */
export const employeeFace: Table = {
  entity: 'EmployeeFace',
  table: 'thp_employee_face',
  prefix: 'uf_',
  key: ['face_no'],
  columns: {
    face_no: { type: 'serial' },
    user_no: { type: 'reference', to: 'User', label: 'User' },
    emp_id: { type: 'reference', to: 'Employee', label: 'Employee', required: true, index: true },
    /** Nose top to chin, divided by the face's width. */
    face_shape: { type: 'decimal' },
    /** Length of the nose, divided by its width. */
    nose_shape: { type: 'decimal' },
    ...stamps('uf_'),
  },
  display: ['face_no'],
  writers: 'calls',
}

/** Pictures from which an employee's face is known. */
export const faceRecognitionRegister: Table = {
  entity: 'FaceRecognitionRegister',
  table: 'thp_face_register',
  prefix: 'face_',
  key: ['face_id'],
  columns: {
    face_id: { type: 'serial' },
    face_empid: { type: 'reference', to: 'Employee', label: 'Employee', required: true, index: true },
    face_picture: { type: 'file', required: true },
    ...stamps('face_'),
  },
  display: ['face_id'],
  writers: 'calls',
}

/** A clock whose photo does not match the registered face. Deleted means: it was the same person after all. */
export const faceWarning: Table = {
  entity: 'FaceWarning',
  table: 'thp_face_warning',
  prefix: 'face_warning_',
  key: ['face_warning_id'],
  columns: {
    face_warning_id: { type: 'serial', label: 'No.' },
    emp_id: { type: 'reference', to: 'Employee', label: 'Employee', required: true, index: true },
    raw_time_id: { type: 'reference', to: 'RawTimeSheet', label: 'Clock Time', required: true },
    ...stamps('face_warning_'),
  },
  display: ['face_warning_id'],
  unique: [['raw_time_id']],
  readers: ['/Reports/HumanResource/FaceWarning'],
  writers: 'calls',
}
