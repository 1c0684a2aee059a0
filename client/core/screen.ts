import { makeObservable, observable, observableRef } from 'mobx'

/** What a screen is opened with. */
export interface ScreenContext {
  /** Location path without the query; in a modal page that of the screen beneath without its keys. */
  path: string
  /** Named path segments and query values, all texts. */
  params: Readonly<Record<string, string>>
  /** Names of the path segments among `params`. */
  keys: readonly string[]
  /** The screen that opened this one as a modal page. */
  opener?: Screen
  /** Id of the modal page that shows this screen. */
  modalName?: string
  /** Whom a screen of a family stands for, e.g. "Account". */
  member?: string
}

/**
 * What a page does: plain fields and methods, no React. Its fields are observable, so pages follow them.
 * Built afresh each time its route is entered; `close` ends it.
 */
export abstract class Screen {
  readonly context: ScreenContext
  readonly #components = new Map<string, unknown>()
  #closed = false

  constructor(context: ScreenContext) {
    this.context = context
  }

  /** Runs once the page stands. */
  async open(): Promise<void> {}

  /** Runs when the route changes or the modal page closes. */
  close(): void {
    this.#closed = true
  }

  /** True once closed: late replies are dropped. */
  get closed(): boolean {
    return this.#closed
  }

  /** Something typed here would be missed. Forms say so; a search or a filter is quickly typed again. */
  get hasChanges(): boolean {
    return false
  }

  /** A named component of the page, such as a grid or a select list. */
  find<T>(name: string): T | undefined {
    return this.#components.get(name) as T | undefined
  }

  /** Asked before saving: false while a control on the page is wrong; the first such is marked and takes the focus. */
  areFieldsValid(): boolean {
    const controls = [...this.#components.values()] as { validate?: (focus: boolean) => boolean }[]
    return controls.every((control) => control.validate?.(true) ?? true)
  }

  /** Components call it when they appear; the answer takes them off again. */
  register(name: string, component: unknown): () => void {
    this.#components.set(name, component)
    return () => {
      if (this.#components.get(name) === component) this.#components.delete(name)
    }
  }
}

/**
 * Makes the fields of a built screen observable, so that pages follow them; getters and methods stay as they are.
 * Lists of rows named in `static refs` are followed as a whole, not cell by cell.
 */
export function observeScreen<T extends Screen>(screen: T): T {
  const refs = (screen.constructor as { refs?: readonly string[] }).refs ?? []
  const fields = Object.keys(screen).filter((name) => name !== 'context')
  return makeObservable(
    screen,
    Object.fromEntries(fields.map((name) => [name, refs.includes(name) ? observableRef : observable])) as never,
  )
}
