import { type ObservableMap, observable, runInAction } from 'mobx'

type Row = Record<string, unknown>

/** What stands in the box of a select list and isn't yet, or can't be, taken as a record. */
export interface TypedText {
  text: string
  /** Translation key of why no record was taken; nothing while it is typed or looked up. */
  fault?: string
  /** Several records may be meant: their list is open for a choice. */
  isAsked?: boolean
}

/**
 * By the record and the field that they were typed for, so that they outlive their box: its panel may be closed when the
 * record is saved.
 */
const texts = new WeakMap<Row, ObservableMap<string, TypedText>>()

/** The text that is typed for a field and stands for no record. */
export const typedText = (record: Row, field: string): TypedText | undefined => textsOf(record).get(field)

/** Keeps what is typed for a field, or drops it once a record was taken. */
export function keepTyped(record: Row, field: string, typed?: TypedText): void {
  runInAction(() => (typed ? textsOf(record).set(field, typed) : textsOf(record).delete(field)))
}

/**
 * Asked before a record is saved, of one field or of all: the first field whose typed text would be lost is marked and
 * answered.
 */
export function refuseTyped(record: Row, only?: string): { field: string; fault: string } | undefined {
  const [field, typed] = [...textsOf(record)].find(([name]) => only === undefined || name === only) ?? []
  if (field === undefined || !typed) return undefined
  const fault = typed.fault ?? 'Please choose from the list.'
  if (!typed.fault) keepTyped(record, field, { ...typed, fault })
  return { field, fault }
}

function textsOf(record: Row) {
  const known = texts.get(record) ?? observable.map<string, TypedText>({}, { deep: false })
  texts.set(record, known)
  return known
}
