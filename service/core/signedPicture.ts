import type { Service, Session } from './call.ts'

const minutes = 15
const day = 24 * 60

/** What a picture shows: a graph or a file of the notes store, both of the report server, or a product. */
export type PictureKind = 'graph' | 'note' | 'product'

/**
 * Path of a picture that opens without a session header, for this user and a short time only. That of a product stays the
 * same for a day, so that browsers keep what they have fetched.
 */
export function signPicture(service: Service, { company, userNo }: Session, kind: PictureKind, name: string): string {
  const now = Math.ceil(Date.now() / 60_000)
  const until = kind === 'product' ? (Math.floor(now / day) + 2) * day : now + minutes
  const what = `${kind}/${company.id}/${userNo}/${until}/${encodeURIComponent(name)}`
  return `pictures/${what}/${service.secretKey.sign(what)}`
}

/** True while a path is the one that was handed out. */
export const isSigned = (service: Service, what: string, mark: string): boolean =>
  service.secretKey.sign(what) === mark && Number(what.split('/')[3]) * 60_000 > Date.now()
