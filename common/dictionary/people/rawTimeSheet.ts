import { stamps } from '../columns.ts'
import type { Table } from '../table.ts'
import { attendanceScreens } from './screens.ts'

/** One clock as it was made. Date and time are UTC. */
export const rawTimeSheet: Table = {
  entity: 'RawTimeSheet',
  table: 'thp_rawtimesheet',
  prefix: 'clock_',
  key: ['clock_no'],
  columns: {
    clock_no: { type: 'serial', label: 'No.' },
    clock_empid: { type: 'reference', to: 'Employee', label: 'Employee', required: true },
    clock_date: { type: 'date', required: true, index: true },
    clock_time: { type: 'time', required: true },
    clock_id: { type: 'reference', to: 'TimeSheet', label: 'Time Sheet', index: true },
    /** Somebody put it on that sheet or replaced its time there: it stays there and fills nothing. */
    clock_is_moved: { type: 'flag', label: 'Moved' },
    clock_type: {
      type: 'choice',
      choices: [
        [2, 'Mobile'],
        [3, 'Station QR by Phone'],
        [4, 'Key-in at Station'],
        [5, 'Phone QR at Station'],
      ],
    },
    clock_location: { type: 'text' },
    clock_latitude: { type: 'decimal' },
    clock_longitude: { type: 'decimal' },
    /** Serial or network address of the device that sent it. */
    clock_device: { type: 'text' },
    clock_station: { type: 'text' },
    clock_face_match: { type: 'flag' },
    /** Its photo has yet to be compared with the registered face. */
    clock_face_due: { type: 'flag', label: 'Face Check Due' },
    clock_pict: { type: 'file', label: 'Picture' },
    clock_full_pict: { type: 'file', label: 'Full Picture' },
    ...stamps('clock_'),
  },
  display: ['clock_date', 'clock_time'],
  // A queue that is sent twice makes no second clock.
  unique: [['clock_empid', 'clock_date', 'clock_time']],
  partialIndexes: [{ on: ['clock_no'], where: { clock_face_due: 1 } }],
  readers: attendanceScreens,
  writers: 'calls',
}

/** Pictures that are kept in the database instead of the file store. */
export const rawTimeSheetPictures: Table = {
  entity: 'RawTimeSheetPictures',
  table: 'thp_rawtimesheet_pictures',
  prefix: 'clock_',
  key: ['clock_no'],
  columns: {
    clock_no: { type: 'reference', to: 'RawTimeSheet' },
    clock_pict: { type: 'picture', label: 'Picture' },
  },
  readers: attendanceScreens,
  writers: 'calls',
}
