/**
 * One call of the wire, said once as data. The client's resources and the service's routes are both built from it.
 * `reply: type<T>()` carries the reply's type and no value.
 */
export interface Action<Input extends Shape = Shape, Reply = unknown> {
  method: 'GET' | 'POST' | 'PUT' | 'DELETE'
  /** Path after the server address; ":name" stands for one percent-encoded segment taken from the input. */
  path: string
  /** How the body is written. Left out: form for POST, JSON for PUT, none for GET and DELETE. */
  body?: 'form' | 'json' | 'multipart' | 'none'
  /** The field of `input` that is sent as the whole body, a JSON list. */
  listBody?: string
  /** Only reads, though its method or its right is one of those that write. */
  isRead?: boolean
  /** The handler gets the JSON body as it came, as `unread`: it is too long to be read between others' calls. */
  isUnread?: true
  /** The reply is a JSON list; every other reply is a JSON object. */
  list?: boolean
  /** Who may call it. */
  right: Right
  /** Fields that the caller sends, in path, query or body. Unknown fields are left out before the handler runs. */
  input?: Input
  /** Fields beside `input` are handed on too, for calls that a grid searches with. */
  isOpen?: boolean
  /** Tables that are closed to the standard actions: these name the calls that write them. */
  writes?: readonly string[]
  /** False for a call that the service refuses, see `notOffered`. */
  isOffered?: false
  /** True for a call without a route of its own, see `sharing`. */
  isShared?: true
  reply?: Reply
}

/**
 * 'public': no sign-in. 'signedIn': every user of the company.
 * A list of routes: holders of one of them; with `write` true they need full rights on it.
 */
export type Right = 'public' | 'signedIn' | { routes: readonly string[]; write?: boolean }

export const action = <const Input extends Shape = Record<never, never>, Reply = unknown>(
  data: Action<Input, Reply>,
): Action<Input, Reply> => data

/** Whether a call changes something, so that a repeat after a lost answer must not do it twice. */
export const isWrite = ({ method, isRead, right }: Pick<Action, 'method' | 'isRead' | 'right'>): boolean =>
  !isRead && (method === 'PUT' || method === 'DELETE' || (typeof right === 'object' && right.write === true))

/** A call that is only declared: it has no handler, and the service refuses it as not offered. */
export const notOffered = (method: Action['method'], path: string) =>
  ({ method, path, right: 'signedIn', isOffered: false }) as const satisfies Action

/**
 * A second name for an address that a table's standard action or another call answers, under its own right. It has no
 * handler.
 */
export const sharing = (method: Action['method'], path: string) =>
  ({ method, path, right: 'signedIn', isShared: true }) as const satisfies Action

/** Stands for the type of a reply. */
export const type = <T>(): T => undefined as T

/** What a field holds; a closing "?" lets it be absent. A record or a list of one element nests. */
export type Shape = { readonly [field: string]: Field }
export type Field = Scalar | `${Scalar}?` | Shape | readonly [Field]
export type Scalar = keyof Scalars

interface Scalars {
  /** What people call things, made alike: see `makeAlike`. */
  text: string
  /** Taken letter by letter: a password, the path of a file. */
  exact: string
  integer: number
  /** A whole number from 0, such as a limit. */
  count: number
  number: number
  flag: number
  date: string
  time: string
  dateTime: string
  /** Whole numbers, on the wire a list or a text joined by commas. */
  integers: number[]
  /** Texts, on the wire a list or a text joined by commas. */
  texts: string[]
  /** Any record; the handler checks it against the dictionary. */
  record: Record<string, unknown>
  records: Record<string, unknown>[]
  any: unknown
}

type Value<F> = F extends `${infer S extends Scalar}?`
  ? Scalars[S] | null | undefined
  : F extends Scalar
    ? Scalars[F]
    : F extends readonly [infer E]
      ? Value<E>[]
      : F extends Shape
        ? InputOf<F>
        : never

type OptionalKeys<S> = { [K in keyof S]: S[K] extends `${string}?` ? K : never }[keyof S]
export type InputOf<S> = { [K in Exclude<keyof S, OptionalKeys<S>>]: Value<S[K]> } & {
  [K in OptionalKeys<S>]?: Value<S[K]>
}

export type ActionInput<A> = A extends Action<infer S, infer _R> ? InputOf<S> : never
export type ActionReply<A> = A extends Action<infer _S, infer R> ? R : never

/** The calls of one resource by name, e.g. all of "RoleControl". */
export type Resource = Readonly<Record<string, Action<any, any>>>
