import type { Service, Session } from './call.ts'

const minutes = 15

/** What a picture of the report server shows: a graph, or a file of the notes store. */
export type PictureKind = 'graph' | 'note'

/** Path of a picture that opens without a session header, for this user and a short time only. */
export function signPicture(service: Service, { company, userNo }: Session, kind: PictureKind, name: string): string {
  const until = Math.ceil(Date.now() / 60_000) + minutes
  const what = `${kind}/${company.id}/${userNo}/${until}/${encodeURIComponent(name)}`
  return `pictures/${what}/${service.secretKey.sign(what)}`
}

/** True while a path is the one that was handed out. */
export const isSigned = (service: Service, what: string, mark: string): boolean =>
  service.secretKey.sign(what) === mark && Number(what.split('/')[3]) * 60_000 > Date.now()
