import { clockRoutes } from '../../../../common/actions/attendance/clocks/clockRoutes.ts'
import { type ClockRequestType, clockFrom } from '../../../../common/actions/attendance/clocks/timeSheet.ts'
import { badRequest } from '../../../core/appError.ts'
import type { Call, Row } from '../../../core/call.ts'
import { demand } from '../../../entities/rights.ts'
import { readClockToken } from '../../access/clockToken.ts'
import { findByCodes, findByUsers, findKept } from './findEmployees.ts'
import { readStationTime } from './stationCode.ts'
import type { NewClock } from './storeClocks.ts'

/** What a record says, before its employee is looked up by user or by code. */
interface Claim {
  /** A text tells why the whole request is refused; NaN is a time that can't be used. */
  at: number | string
  from: number
  user?: number
  /** Whose account it was when his phone made its code. Somebody else may have it by now. */
  holder?: number
  code?: string
  /** Whom a queued clock names. He keeps his clock, whatever his code is by now, unless his record was lost. */
  employee?: number
  isApproved?: boolean
}

interface Road {
  /** The screen whose full right it needs. */
  route: string
  read: (call: Call, record: Row) => Claim
}

const roads: Readonly<Record<ClockRequestType, Road>> = {
  mobileTA: {
    route: clockRoutes.phone,
    read: ({ session, receivedAt }) => ({ at: receivedAt, from: clockFrom.photo, user: session.userNo }),
  },
  mobileQR: {
    route: clockRoutes.phoneQr,
    read: (call, { datetime }) => ({
      at: readStationTime(call, datetime, false),
      from: clockFrom.stationCode,
      user: call.session.userNo,
    }),
  },
  stationKeyIn: { route: clockRoutes.station, read: (call, record) => byCode(call, record) },
  stationQrcode: {
    route: clockRoutes.station,
    read: (call, record) => byToken(call, record, readStationTime(call, record.datetime, true)),
  },
  qelkeyin: {
    route: clockRoutes.station,
    read: (call, record) => {
      if (!record.userBearer) return { ...byCode(call, record), employee: keyOf(record.emp_id) }
      const claim = byToken(call, record, readTime(call, record.datetime))
      return { ...claim, employee: claim.holder }
    },
  },
  approval: {
    route: clockRoutes.adjustment,
    read: (call, record) => ({ ...byCode(call, record), from: clockFrom.keyIn, isApproved: true }),
  },
}

export const unreadableTime = 'The time of this clock can not be read.'

/**
 * The clock that each record stands for, or nothing in its place when its employee is unknown, or what is wrong with its
 * time. A text instead of the list tells why a station code doesn't count.
 */
export async function readClocks(call: Call, type: string, records: readonly Row[]) {
  if (!Object.hasOwn(roads, type)) throw badRequest('There is no such type of clock.', ['type'])
  const { route, read } = roads[type as ClockRequestType]
  demand(call.session.rights.get(route) === 'full')
  const claims = records.map((record) => read(call, record))
  for (const { at } of claims) if (typeof at === 'string') return at

  const { db } = call
  const isQueued = type === 'qelkeyin'
  const kept = await findKept(
    db,
    claims.flatMap(({ employee }) => employee ?? []),
  )
  const codes = claims.flatMap(({ code, employee }) => (kept.has(employee!) ? [] : (code ?? [])))
  const users = claims.flatMap(({ user }) => user ?? [])
  const [ofCode, ofUser] = await Promise.all([findByCodes(db, codes, isQueued), findByUsers(db, users, isQueued)])
  // A phone tells whose code it has scanned; all else that a station sends was made there.
  const station = route === clockRoutes.station ? { station: String(call.session.userNo) } : {}
  const find = ({ user, holder, code, employee }: Claim) => {
    if (kept.has(employee!)) return kept.get(employee!) ? employee : undefined
    if (code !== undefined) return ofCode(code)
    const own = ofUser.get(user!)
    return holder === undefined || holder === own ? own : undefined
  }
  return claims.map((claim, place): NewClock | typeof unreadableTime | undefined => {
    const { at, from, isApproved } = claim
    const employee = find(claim)
    if (Number.isNaN(at)) return unreadableTime
    return employee
      ? { employee, at: Number(at), from, isApproved, ...detailsOf(records[place]!), ...station }
      : undefined
  })
}

const byCode = (call: Call, { emp_code, datetime, clockfrom }: Row): Claim => ({
  at: readTime(call, datetime),
  from: Number(clockfrom) === clockFrom.photo ? clockFrom.photo : clockFrom.keyIn,
  code: textOf(emp_code) ?? '',
})

const byToken = (call: Call, { userBearer }: Row, at: Claim['at']): Claim => ({
  at,
  from: clockFrom.phoneCode,
  ...readClockToken(call, textOf(userBearer) ?? '', Number(at)),
})

/** A record's key as the database can look it up. */
const keyOf = (value: unknown) =>
  Number.isInteger(value) && Math.abs(Number(value)) < 2 ** 31 ? Number(value) : undefined

/** UTC unless it names its offset; none is that of the request. */
function readTime({ receivedAt }: Call, sent: unknown): number {
  if (sent === null || sent === undefined) return receivedAt
  const [, date, time, zone = 'Z'] =
    /^(2\d{3}-\d\d-\d\d)[ T](\d\d:\d\d(?::\d\d(?:\.\d+)?)?)(Z|[+-]\d\d:\d\d)?$/.exec(textOf(sent) ?? '') ?? []
  const at = Date.parse(`${date}T${time}${zone}`)
  const isRealDate = date && new Date(date).toJSON()?.startsWith(date)
  return isRealDate && at <= Date.now() + 86_400_000 ? at : Number.NaN
}

function detailsOf(record: Row): Partial<NewClock> {
  const [latitude, longitude] = [Number(textOf(record.latitude)), Number(textOf(record.longitude))]
  return {
    ...(Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180 && { latitude, longitude }),
    device: textOf(record.mac_address),
    station: textOf(record.qr_station_id),
    isFaceMatch: record.isFaceMatch === true,
  }
}

/** What the database can't hold of a text is cut: one odd record must not cost a queue its other clocks. */
const textOf = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number'
    ? String(value)
        .slice(0, 255)
        .replace(/[\p{Cc}\p{Cs}]/gu, '')
    : undefined
