import { notyHelper } from '../../core/notices.ts'
import { tellBetween, tellUnknown } from '../../core/tellUnknown.ts'
import { t } from '../../core/translations.ts'
import { keepTyped, typedText } from '../../forms/typedTexts.ts'
import type { Lookup } from './Lookup.ts'
import { findMeant, isDoubtful, type SelectOption } from './selectOption.ts'

/** How far a typed text is on its way to a record. Each change of the text begins anew at "typed". */
type Stage =
  /** Enter and Tab take its best option, unless that may as well be the next one. */
  | { is: 'typed' }
  /** They have been pressed, and left the list open: the next press takes the marked option. */
  | { is: 'asked' }
  /** Enter and Tab take the option that an arrow key has marked. */
  | { is: 'pointed' }
  /** It was entered or left before its options had come. After Tab, `goOn` leads to the next field. */
  | { is: 'awaited'; goOn?: () => void }

export interface Box {
  /** What the text is typed for. */
  record: Record<string, unknown>
  field: string
  take: (option: SelectOption) => void
  /** The typed text has been taken, and the box holds no other one yet. */
  taken: () => void
}

/** What it needs of the input on the page. */
interface Input {
  readonly isConnected: boolean
  readonly ownerDocument: { readonly activeElement: unknown }
  select(): void
}

/**
 * What is typed to search a select list, on its way to a record. Enter, Tab and leaving wait for the options of the text
 * and take the one that is meant. Where several may be meant, Enter and Tab leave the list open, and the next press takes
 * the marked one. Whoever keys on meanwhile is already in the next field; who points at an option or chooses one isn't
 * overtaken by a late answer. A text that can't be taken stays, marked, and stops the save.
 */
export class TypedChoice {
  /** The box as it was drawn last. */
  readonly #box: () => Box
  readonly #lookup: Lookup
  /** Holds back the press of a button, so that "Save" stores what is still looked up. */
  readonly #hold: (work: Promise<unknown>) => void
  #stage: Stage = { is: 'typed' }
  /** Texts are taken in the order in which they were typed. */
  #queue = Promise.resolve()
  /** Ends the wait for the options of a text; gone once the text is taken or given up. */
  readonly #waits = new Map<Stage, () => void>()

  constructor(box: () => Box, lookup: Lookup, hold: (work: Promise<unknown>) => void) {
    this.#box = box
    this.#lookup = lookup
    this.#hold = hold
  }

  get isAwaited(): boolean {
    return this.#stage.is === 'awaited'
  }

  get isPointed(): boolean {
    return this.#stage.is === 'pointed'
  }

  /** Keeps what stands in the box, and marks it with why it names no record. */
  keep(text: string, fault?: string, { record, field } = this.#box()): void {
    keepTyped(record, field, { text, fault })
  }

  drop({ record, field } = this.#box()): void {
    this.#giveUp(this.#stage)
    keepTyped(record, field)
  }

  /** The text in the box is another one. */
  change(text: string): void {
    if (!text) this.#giveUp(this.#stage)
    this.#stage = { is: 'typed' }
  }

  /** An arrow key marks an option. */
  point(): void {
    this.#giveUp(this.#stage)
    this.#stage = { is: 'pointed' }
  }

  /** The user has chosen: what is still looked up comes too late to take its place. */
  giveUpAll(): void {
    for (const awaited of this.#waits.keys()) this.#giveUp(awaited)
  }

  /**
   * Enter takes what was `pointed` at, else the best option of the text. Tab, which has a `goOn`, does too, and leads on
   * by itself unless false is answered: then it has to wait.
   */
  enter(text: string, input: Input, pointed?: SelectOption, goOn?: () => void): boolean {
    // A text that was left here is sought anew, and so is one whose search has failed.
    if (!pointed) void this.#lookup.seek(text)
    const { isBusy, options } = this.#lookup
    const option = pointed ?? (isBusy ? undefined : options[0])
    if (option && !pointed && this.#stage.is !== 'asked' && isDoubtful(options, text)) {
      this.#askFor(text, options)
      input.select()
      return false
    }
    if (option) {
      this.#box().take(option)
      this.#box().taken()
    } else if (isBusy) {
      this.#takeLater(text, input, goOn)
    } else {
      this.keep(text, faultOf(options))
      input.select()
    }
    return Boolean(option)
  }

  /** Whoever clicks into the box before Tab has led on is about to correct what he typed there. */
  stay(): void {
    if (this.#stage.is === 'awaited') this.#stage.goOn = undefined
  }

  /** Leads to the next field while the options are awaited; nothing where the key that entered the text was no Tab. */
  get goOn(): (() => void) | undefined {
    return this.#stage.is === 'awaited' ? this.#stage.goOn : undefined
  }

  /** The box is left by a click. */
  settle(): void {
    const box = this.#box()
    const { text = '', fault } = typedText(box.record, box.field) ?? {}
    if (!text.trim() || fault || this.isAwaited) return
    const awaited: Stage = { is: 'awaited' }
    this.#stage = awaited
    const settled = this.#waitFor(awaited, this.#lookup.seek(text)).then((options) => {
      if (!this.#waits.delete(awaited) || this.#stage !== awaited) return
      this.#stage = { is: 'typed' }
      const meant = options && findMeant(options, text)
      if (!meant) return this.keep(text, faultOf(options), box)
      // Into the record that it was typed for: the page may show the next one.
      box.take(meant)
      this.drop(box)
    })
    this.#hold(settled)
  }

  #takeLater(text: string, input: Input, goOn?: () => void) {
    const box = this.#box()
    const awaited: Extract<Stage, { is: 'awaited' }> = { is: 'awaited', goOn }
    this.#stage = awaited
    const coming = this.#waitFor(awaited, this.#lookup.hurry())
    // A scanner's next code takes the place of this one, and its line comes after this one's.
    input.select()
    this.#queue = this.#queue.then(async () => {
      const options = await coming
      if (!this.#waits.delete(awaited)) return
      const meant = options && findMeant(options, text)
      const isOvertaken = this.#stage !== awaited
      const hasLeft = input.ownerDocument.activeElement !== input
      if (meant) this.#box().take(meant)
      else if (input.isConnected && isOvertaken) tellUnknown(text, (texts) => `${texts}: ${t(faultOf(options))}`)
      else if (input.isConnected && hasLeft) notyHelper.notify(`${text}: ${t(faultOf(options))}`, 'warning')
      if (isOvertaken) return
      this.#stage = { is: 'typed' }
      if (!meant) {
        if (hasLeft || !options?.length) this.keep(text, faultOf(options), box)
        else this.#askFor(text, options)
        return
      }
      this.#box().taken()
      // The choice may have filled the next field, whose text is selected as it is entered.
      await Promise.resolve()
      if (!hasLeft) awaited.goOn?.()
    })
    this.#hold(this.#queue)
  }

  /** Where several may be meant, the list stays open. Whoever sees no difference between them is told why. */
  #askFor(text: string, options: readonly SelectOption[]) {
    this.#stage = { is: 'asked' }
    const { record, field } = this.#box()
    keepTyped(record, field, { text, isAsked: true })
    if (isDoubtful(options, text)) tellBetween(`${text}: ${t(faultOf(options))}`)
  }

  #waitFor(awaited: Stage, coming: Promise<readonly SelectOption[] | undefined>) {
    const end = new Promise<undefined>((resolve) => this.#waits.set(awaited, () => resolve(undefined)))
    return Promise.race([coming, end])
  }

  #giveUp(awaited: Stage) {
    this.#waits.get(awaited)?.()
    this.#waits.delete(awaited)
  }
}

/** Why none of the options that came for a text was taken; none came on a failure. */
const faultOf = (options: readonly SelectOption[] | undefined): string =>
  !options ? 'Loading failed' : options.length ? 'Please choose from the list.' : 'Data not found'
