import { compareStructural } from 'mobx'
import { noteTyping } from '../core/leaving.ts'
import type { Screen } from '../core/screen.ts'
import { isBlank } from './checkText.ts'
import { typedText } from './typedTexts.ts'

type Row = Record<string, unknown>

/** What fields held before their user changed them, by the screen and the record that they stand for. */
const edits = new WeakMap<Screen, Map<Row, Map<string, unknown>>>()

/** Called before a field takes what its user typed or chose. What a form fills in by itself is no edit. */
export function noteEdit(screen: Screen | undefined, record: Row, field: string): void {
  if (!screen) return
  noteTyping(screen)
  const records = edits.get(screen) ?? new Map<Row, Map<string, unknown>>()
  const fields = records.get(record) ?? new Map<string, unknown>()
  if (!fields.has(field)) fields.set(field, record[field])
  edits.set(screen, records.set(record, fields))
}

/** Whether its user has typed in a field, be it the same again. */
export const isTouched = (screen: Screen, record: Row, field: string): boolean =>
  Boolean(edits.get(screen)?.get(record)?.has(field))

/** True while a field of the screen holds something else than before, or a typed text that stands for no record yet. */
export const isEdited = (screen: Screen): boolean =>
  [...(edits.get(screen) ?? [])].some(([record, fields]) =>
    [...fields].some(
      ([field, before]) => !isAlike(before, record[field]) || Boolean(typedText(record, field)?.text.trim()),
    ),
  )

/** What the screen shows is stored. */
export function forgetEdits(screen: Screen): void {
  edits.delete(screen)
}

/** Boxes hold texts where the service sent numbers. */
const isAlike = (before: unknown, now: unknown) =>
  (isBlank(before) && isBlank(now)) || compareStructural(asText(before), asText(now))

const asText = (value: unknown) => (typeof value === 'number' ? String(value) : value)
