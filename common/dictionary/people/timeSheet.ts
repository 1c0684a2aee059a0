import { stamps } from '../columns.ts'
import type { Column, Table } from '../table.ts'
import { attendanceScreens } from './screens.ts'

/** The clocks of a day. */
const clocks: Readonly<Record<string, string>> = {
  ot_early_checkin: 'OT Early In',
  ot_early_checkout: 'OT Early Out',
  checkin: 'Check In',
  checkout: 'Check Out',
  ot_checkin: 'OT In',
  ot_checkout: 'OT Out',
}

/** Hours as clocked and as rounded for payment. */
const hours: Readonly<Record<string, string>> = {
  ot_early_rawtime: 'OT Early Hours',
  ot_early_roundedtime: 'OT Early Hours Rounded',
  rawtime: 'Hours',
  roundedtime: 'Hours Rounded',
  ot_rawtime: 'OT Hours',
  ot_roundedtime: 'OT Hours Rounded',
}

const pictures: Readonly<Record<string, string>> = {
  ot_early_picture_in: 'Picture OT Early In',
  ot_early_picture_out: 'Picture OT Early Out',
  picture_in: 'Picture In',
  picture_out: 'Picture Out',
  ot_picture_in: 'Picture OT In',
  ot_picture_out: 'Picture OT Out',
}

/**
 * The named columns for the first shift and for the second, whose names and labels end in 2; `more` follows the name,
 * `word` the label.
 */
const columns = (names: Readonly<Record<string, string>>, column: Column, more = '', word = '') =>
  Object.fromEntries(
    Object.entries(names).flatMap(([name, label]) => [
      [`time_${name}${more}`, { ...column, label: label + word }],
      [`time_${name}2${more}`, { ...column, label: `${label}${word} 2` }],
    ]),
  )

/** What an employee clocked on one day, put into shifts. */
export const timeSheet: Table = {
  entity: 'TimeSheet',
  table: 'thp_timesheet',
  prefix: 'time_',
  key: ['time_id'],
  columns: {
    time_id: { type: 'serial', label: 'No.' },
    time_empid: { type: 'reference', to: 'Employee', label: 'Employee', required: true },
    /** The day of the work schedule that the clocks belong to. */
    time_checkdate: { type: 'date', label: 'Date', required: true, index: true },
    ...columns(clocks, { type: 'dateTime' }),
    // Of each clock the place, and who corrected it.
    ...columns(clocks, { type: 'text' }, '_loc_addr', ' Place'),
    ...columns(clocks, { type: 'reference', to: 'User', readOnly: true }, '_last_mod_by', ' Changed By'),
    // Number of the clock in whose place a corrected or emptied time stands; 0 where none had been made.
    ...columns(clocks, { type: 'integer', readOnly: true }, '_clock', ' Clock Number'),
    /** The last clock when somebody last set a time: one that he emptied is filled by later clocks only. */
    time_set_after: { type: 'integer', label: 'Last Clock Seen', readOnly: true },
    time_rest_checkin: { type: 'dateTime', label: 'Rest In' },
    time_rest_checkout: { type: 'dateTime', label: 'Rest Out' },
    time_checkin_location: { type: 'text', label: 'Location' },
    time_checkin_lat: { type: 'decimal', label: 'Latitude' },
    time_checkin_lon: { type: 'decimal', label: 'Longitude' },
    ...columns(hours, { type: 'decimal' }),
    ...columns(pictures, { type: 'file' }),
    /** Empty while it waits for approval. */
    time_approval_status: {
      type: 'choice',
      choices: [
        [1, 'Approved'],
        [2, 'Denied'],
      ],
    },
    ...stamps('time_'),
  },
  display: ['time_checkdate'],
  unique: [['time_empid', 'time_checkdate']],
  partialIndexes: [{ on: ['time_checkdate', 'time_id'], where: { time_approval_status: null } }],
  readers: attendanceScreens,
  writers: 'calls',
}

/** Pictures that are kept in the database instead of the file store. */
export const timeSheetPictures: Table = {
  entity: 'TimeSheetPictures',
  table: 'thp_timesheet_pictures',
  prefix: 'time_',
  key: ['time_id'],
  columns: {
    time_id: { type: 'reference', to: 'TimeSheet' },
    ...columns(pictures, { type: 'picture' }),
  },
  readers: attendanceScreens,
  writers: 'calls',
}
