import { compareStructural, makeObservable, observable, observableRef, runInAction } from 'mobx'
import { root } from '../../core/root.ts'
import { t } from '../../core/translations.ts'
import { isBlank } from '../../forms/checkText.ts'
import { findAction } from '../../resources/byName.ts'
import { findMeant, hasText, type OptionFields, type SelectOption, sortByFit, toOption } from './selectOption.ts'
import { toList } from './toList.ts'

type Row = Record<string, unknown>

/** Where a select list takes its options from. */
export interface LookupSource extends OptionFields {
  /** Fixed rows, their texts translation keys; the service is then never asked. */
  data?: readonly Row[]
  /** Resource and call that answer the rows, e.g. "Account" and "getSelectOptions". */
  model?: string
  modelMethod?: string
  sorting?: { column: string; direction?: 'ASC' | 'DESC' }
  /** Conditions on the rows, field to value. */
  where?: Row
  group?: unknown
  join?: unknown
  /** Field of the request that carries the typed text; "search" when absent. */
  fieldSearch?: string
  /** Another way to read a text that finds nothing; only the one option that it means is then taken. */
  reread?: (typed: string) => string | undefined
  /** The chosen value isn't sent. */
  ignorePk?: boolean
  /** False lists nothing before the user types. */
  defaultTrigger?: boolean
  /** An empty field takes the first option. */
  defaultValue?: boolean
  /** Value that an empty field takes. */
  defineValue?: unknown
}

/** Pause in typing before the service is asked, in milliseconds. */
const typingPause = 1000

/** Most options that the service answers at once. */
const most = 20

/** The options of one select list: lists them, searches them, and knows the texts of chosen values. */
export class Lookup {
  /** Options on show. */
  options: readonly SelectOption[] = []
  isBusy = false
  /** Translation key of the line shown in place of options. */
  note = ''
  /** May be replaced at any time; the next listing follows it. */
  source: LookupSource
  readonly #texts = observable.map<string, string>()
  /** All fixed options, or those that a typed text narrows while the service is searching. */
  #known: readonly SelectOption[] = []
  /** Text that the list on show was narrowed to; nothing while none is. */
  #narrowedTo: string | undefined
  #timer: ReturnType<typeof setTimeout> | undefined
  /** The search that waits for a pause in typing, and the answer to the one under way. */
  #waiting: string | undefined
  #coming: Promise<SelectOption[] | undefined> | undefined
  #latest = 0

  constructor(source: LookupSource) {
    this.source = source
    makeObservable(this, { options: observableRef, isBusy: observable, note: observable })
  }

  /** Text of a chosen value; nothing while it isn't known. */
  textOf(value: unknown): string | undefined {
    const fixed = this.#fixedOptions().find(({ id }) => String(id) === String(value))
    return fixed ? fixed.text : this.#texts.get(String(value))
  }

  /** Takes over the text of a value that the screen's record brings along. */
  teach(value: unknown, text: string): void {
    this.#texts.set(String(value), text)
  }

  /** Finds the texts of values that were set from outside. */
  async recall(value: unknown): Promise<void> {
    const unknown = toList(value).filter((one) => this.textOf(one) === undefined)
    if (!unknown.length) return
    const options = this.source.data ? [] : await this.#fetch(this.#requestFor(value)).catch(() => [])
    this.#learn(options)
    // A value without an option is shown as it is stored.
    for (const one of unknown) if (!this.#texts.has(String(one))) this.#texts.set(String(one), String(one))
  }

  /** Gives an empty field its start value. */
  async fill(record: Row, field: string): Promise<void> {
    const { defineValue, defaultValue } = this.source
    if (!isBlank(record[field]) || (isBlank(defineValue) && !defaultValue)) return
    if (defaultValue) await this.list(undefined)
    const start = defaultValue ? this.options[0]?.id : defineValue
    if (isBlank(record[field]) && !isBlank(start)) runInAction(() => (record[field] = start))
  }

  /** Lists the first options, the chosen ones among them. */
  async list(value: unknown): Promise<void> {
    this.stop()
    this.#narrowedTo = ''
    if (this.source.data) this.#show((this.#known = this.#fixedOptions()))
    else if (this.source.defaultTrigger === false && isBlank(value)) this.#show([], 'Type To Search')
    else await this.#ask(this.#requestFor(value))
  }

  /** Narrows the options to a typed text: the known ones at once, those of the service after a pause in typing. */
  search(typed: string): void {
    this.stop()
    this.#narrowedTo = typed
    if (this.source.data) this.#known = this.#fixedOptions()
    const fitting = this.#known.filter((option) => hasText(option, typed.trim()))
    this.#show(sortByFit(fitting, typed))
    if (this.source.data) {
      this.#coming = Promise.resolve([...this.options])
      return
    }
    if (typed.length < root.selectMinimumInput)
      return this.#show([], `Please enter ${root.selectMinimumInput} or more character`)
    this.isBusy = true
    this.#waiting = typed
    this.#timer = setTimeout(() => void this.hurry(), typingPause)
  }

  /** Shows fixed options that have come or changed while the list stands open. */
  renew(): void {
    const typed = this.#narrowedTo
    if (typed === undefined || !this.source.data || compareStructural(this.#fixedOptions(), this.#known)) return
    if (typed) this.search(typed)
    else void this.list(undefined)
  }

  /** Asks at once for what waits for a pause in typing. Answers the options of the typed text; nothing on a failure. */
  hurry(): Promise<readonly SelectOption[] | undefined> {
    const typed = this.#waiting
    if (typed !== undefined) {
      this.stop()
      this.#coming = this.#ask({ ...this.#request(), [this.#searchField]: typed }, typed)
    }
    return this.#coming ?? Promise.resolve(this.options)
  }

  get #searchField(): string {
    return this.source.fieldSearch ?? 'search'
  }

  /** The options of a typed text, asked for at once; nothing on a failure. */
  seek(typed: string): Promise<readonly SelectOption[] | undefined> {
    if (this.#waiting === undefined && !this.#coming) this.search(typed)
    return this.hurry()
  }

  /** There may be more options than those on show. */
  get hasMore(): boolean {
    return !this.source.data && this.options.length >= most
  }

  /** Drops what waits or is under way. */
  stop(): void {
    clearTimeout(this.#timer)
    this.#narrowedTo = undefined
    this.#waiting = undefined
    this.#coming = undefined
    this.#latest++
    this.isBusy = false
  }

  async #ask(request: Row, typed?: string): Promise<SelectOption[] | undefined> {
    const turn = ++this.#latest
    this.isBusy = true
    try {
      const found = await this.#fetch(request)
      const options = typed ? (found.length ? sortByFit(found, typed) : await this.#askAgain(request, typed)) : found
      this.#learn(options)
      if (turn === this.#latest) this.#show(options)
      return options
    } catch {
      if (turn === this.#latest) {
        this.#show([], 'Loading failed')
        // Whoever wants the same text once more asks anew.
        this.#coming = undefined
      }
      return undefined
    }
  }

  async #askAgain(request: Row, typed: string): Promise<SelectOption[]> {
    const read = this.source.reread?.(typed)
    const meant = read && findMeant(await this.#fetch({ ...request, [this.#searchField]: read }), read)
    return meant ? [meant] : []
  }

  async #fetch(request: Row): Promise<SelectOption[]> {
    const { model = '', modelMethod = 'getSelectOptions' } = this.source
    const action = await findAction(model, modelMethod)
    if (!action) throw new Error(`There is no call ${model}.${modelMethod}.`)
    const { data, isClosed } = (await action(request)) as { data: Row[]; isClosed?: true }
    return data.map((row) => ({ ...toOption(row, this.source), ...(isClosed && { isInstead: isClosed }) }))
  }

  #fixedOptions = () =>
    (this.source.data ?? [])
      .map((row) => toOption(row, this.source))
      .map((option) => ({ ...option, text: t(option.text), names: t(option.text).split(' : ') }))

  #request(): Row {
    const { where = {}, sorting, group, join } = this.source
    return {
      limit: most,
      where,
      ...(sorting && { orderColumn: sorting.column, orderDirection: sorting.direction ?? 'ASC' }),
      group,
      join,
    }
  }

  #requestFor(value: unknown): Row {
    const { ignorePk, defaultTrigger, optId = 'id', where } = this.source
    if (isBlank(value)) return this.#request()
    if (defaultTrigger === false) return { ...this.#request(), where: { ...where, [optId]: value } }
    return ignorePk ? this.#request() : { ...this.#request(), pk: toList(value) }
  }

  #show(options: readonly SelectOption[], note = '') {
    this.options = options
    this.note = note
    this.isBusy = false
  }

  #learn(options: readonly SelectOption[]) {
    this.#known = options
    for (const { id, text } of options) this.#texts.set(String(id), text)
  }
}
