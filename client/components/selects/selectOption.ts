import { foldText, spaceCode } from '../../../common/rules/makeAlike.ts'
import { namesOf } from '../../../common/rules/nameRecord.ts'
import { decodeHtmlEntity } from '../../forms/htmlEntities.ts'

type Row = Record<string, unknown>

/** One choice of a select list. */
export interface SelectOption {
  /** Value that the field takes, its type kept. */
  id: unknown
  text: string
  /** The parts of the text by which people call it: mostly a code and a name. */
  names: readonly string[]
  /** Row that it was made from. */
  row: Row
  /** It was found by the code of something that isn't offered, such as a colour that is no longer sold. */
  isInstead?: true
}

/** Which fields of a row make an option. */
export interface OptionFields {
  /** Field that holds the id; `id` when absent. */
  optId?: string
  /** Fields joined by " : ", or a text in which {{field}} stands for a field; `text` when absent. */
  optText?: string | readonly string[]
}

/** Makes an option of a row. */
export function toOption(row: Row, { optId, optText = '{{text}}' }: OptionFields): SelectOption {
  const fill = (text: string) => text.replace(/\{\{(\w+)\}\}/g, (_, field: string) => show(row[field]))
  const isPattern = typeof optText === 'string'
  const names = isPattern ? optText.split(/ ?: ?| - /).map(fill) : namesOf(row, optText)
  return {
    id: (optId && row[optId]) || (row.id ?? null),
    text: decodeHtmlEntity(isPattern ? fill(optText) : names.join(' : ')),
    names: names.map((name) => decodeHtmlEntity(name)),
    row,
  }
}

/** True when the option's text or a value of its row holds the typed text, in any case. */
export function hasText({ row, text, names }: SelectOption, typed: string): boolean {
  const wanted = foldText(typed)
  return [text, ...names.map(wholeName), ...Object.values(row)].some((value) => foldText(show(value)).includes(wanted))
}

/** The options with those first that fit a typed text best; otherwise they keep their order. */
export const sortByFit = (options: readonly SelectOption[], typed: string): SelectOption[] =>
  options.toSorted((one, other) => fitOf(other, typed) - fitOf(one, typed))

/** The option that a typed text leaves no doubt about: the only one, or the one with that code, else with that name. */
export function findMeant(options: readonly SelectOption[], typed: string): SelectOption | undefined {
  const [best, next] = sortByFit(options, typed)
  if (!best || !next) return isDoubtful(options, typed) ? undefined : best
  const fit = fitOf(best, typed)
  return fit >= fits.spaced && fit > fitOf(next, typed) ? best : undefined
}

/**
 * Whether the first option may not be the one that was typed: something else has that code, the next is called just so,
 * too, or neither shows the text.
 * A short figure that isn't shown is mostly a piece of a phone number, while a code was meant that is mistyped or closed.
 */
export function isDoubtful([best, next]: readonly SelectOption[], typed: string): boolean {
  if (!best) return false
  const [fit, wanted, shown] = [fitOf(best, typed), foldName(typed), foldText(best.text)]
  if (best.isInstead && fit < fits.name) return true
  const isShown = fit >= fits.start || wanted.split(/[ :]+/).every((word) => holdsWord(shown, word))
  if (!isShown) return Boolean(next) || /^\d{1,6}$/.test(wanted)
  return Boolean(next) && fit >= fits.spaced && fit === fitOf(next!, typed)
}

/** Whoever types 7 for a driver who has left doesn't mean number 17. */
const holdsWord = (text: string, word: string): boolean =>
  /^\d{1,2}$/.test(word) ? new RegExp(`(^|\\D)0*${word}`).test(text) : text.includes(word)

/** `spaced`: with blanks for the hyphens of a code, or the other way round. Words that stand there whole add up to a half. */
const fits = { code: 4, name: 3, spaced: 2, start: 1 }

function fitOf({ row, text, names }: SelectOption, typed: string): number {
  const wanted = foldName(typed)
  const codes = Object.entries(row).flatMap(([field, value]) => (field.endsWith('code') ? foldText(show(value)) : []))
  // Its own text names it as its code does, as soon as that stands there whole.
  const isOwn = wanted.length > (names[0]?.length ?? 0) && foldText(text).startsWith(wanted)
  if (isOwn || codes.includes(wanted)) return fits.code
  const called = names.map(foldName).flatMap((name) => [name, wholeName(name)])
  if (called.includes(wanted)) return fits.name
  if (codes.map(spaceCode).includes(spaceCode(wanted))) return fits.spaced
  return (called.some((name) => name.startsWith(wanted)) ? fits.start : 0) + shareOfWords(text, wanted) / 2
}

/**
 * How many of the typed words stand there whole: "white s" is the size, not any white shirt, and 3.5 holds no 5. A figure
 * that only its unit joins or parts counts half: "5l" and "5" are 5 L or 5L, not 25 L, but "12" is 12 before 12A.
 */
function shareOfWords(text: string, wanted: string): number {
  const spell = (words: string) =>
    ` ${words.replace(/(\d[.,](?=\d))|[^\p{L}\p{M}\p{N}'’]+/gu, (_, decimal?: string) => decimal ?? ' ').trim()} `
  const [all, words] = [spell(joinInches(foldText(text))), joinInches(wanted).split(' ').map(spell)]
  const apart = partUnits(all)
  const shares = words.map((word) => (all.includes(word) ? 1 : apart.includes(partUnits(word)) ? 0.5 : 0))
  return shares.reduce<number>((sum, share) => sum + share, 0) / words.length
}

const partUnits = (text: string) => text.replace(/\d(?=\p{L})/gu, '$& ')

/** A pipe of 1 1/2 inches is one of 1.5: neither of 1, nor of 2, nor of 1/2. */
const joinInches = (text: string) =>
  text.replace(
    /(^|[^\d/])(?:(\d+)[ -])?(1|3|5|7|9|11|13|15)\/(2|4|8|16)(?![\d/])/g,
    (_, before: string, whole: string | undefined, part: string, of: string) =>
      before + String(Number(whole ?? 0) + Number(part) / Number(of)),
  )

/** Records that came from a spreadsheet may have stray blanks in their names. */
const foldName = (text: string) => foldText(text).trim().replace(/\s+/g, ' ')

/** A person's Chinese name as everybody writes it: "伟 王" is 王伟. */
const wholeName = (name: string) => name.replace(/^(\p{Script=Han}+) (\p{Script=Han}+)$/u, '$2$1')

const show = (value: unknown): string => (typeof value === 'string' || typeof value === 'number' ? String(value) : '')
