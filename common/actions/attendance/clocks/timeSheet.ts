import { action, type } from '../../action.ts'

export type ClockRequestType = 'mobileTA' | 'mobileQR' | 'stationKeyIn' | 'stationQrcode' | 'qelkeyin' | 'approval'

/** The roads by which a clock comes; a tablet's key-in counts as `photo`, an approved missed clock as `keyIn`. */
export const clockFrom = { photo: 2, stationCode: 3, keyIn: 4, phoneCode: 5 } as const

/** One clock as a device reports it. Whether it is an arrival or a departure is for the service to find. */
export interface ClockRecord {
  /** 0 where the session or `userBearer` tells who clocks. */
  emp_code: string | number
  /** Whom the station named when it queued the clock: his code may be another by the time it is sent. */
  emp_id?: number
  /** UTC, or the signed time of a station's code; null for the time of receipt. */
  datetime: string | null
  is_sync: '0'
  photo?: string
  /** A data URL in what a tablet has queued, else empty. */
  photo_content?: string
  location_id: string | number
  ip_address: string
  mac_address: string
  latitude: number | string
  longitude: number | string
  clockfrom: number
  /** The clock token out of a phone's code. */
  userBearer?: string
  isFaceMatch?: boolean
  qr_station_id?: string | null
}

export type ClockTime = { data: ClockRecord }

/** Date and time of a raw clock are UTC. */
export interface RawClock {
  clock_empid: number
  clock_date: string
  clock_time: string
}

export interface ClockResult {
  data: {
    /** 1 when the clock is stored; only then has it the other fields. */
    empExist: 0 | 1
    emp_code?: unknown
    /** Why it isn't, unless its employee is unknown. */
    refused?: string
    datetime?: string
    clock_no?: number
    time_id?: number
    /** The sheet's column that shows this clock's picture; empty when it fills none. */
    photo_column_saved?: string
  }
  /** This clock, then the others of its sheet, the latest first. */
  rawTimeSheetsData?: RawClock[]
}

/** One result for each record sent, or `status` and `msg` for a station code that doesn't count. */
export interface ClockAnswer {
  clocktimes?: ClockResult[]
  status?: number
  msg?: string
}

export const ExtendedTimeSheet = {
  /** Each type asks for the right of its own screen. */
  create: action({
    method: 'PUT',
    path: '/api/TimeSheet/Create',
    writes: ['TimeSheet', 'RawTimeSheet'],
    right: 'signedIn',
    input: { clocktimes: 'records', type: 'text' },
    reply: type<ClockAnswer>(),
  }),
  /** Gives a clock its one photo, which the caller has uploaded. */
  setRawTimeSheetPicture: action({
    method: 'PUT',
    path: '/api/TimeSheet/RawTimeSheetPicture/UpdatePath',
    right: 'signedIn',
    input: { clock_no: 'integer', picture: 'text', emp_id: 'integer?' },
    reply: type<{ result: true }>(),
  }),
}
