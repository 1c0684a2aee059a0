import { makeObservable, observable, observableRef } from 'mobx'
import { notices } from '../../core/notices.ts'
import type { ChainTarget } from '../../forms/initEntryService.ts'
import { afterPress } from './afterPress.ts'

/** A control as its screen finds it by name: `screen.find<ControlHandle>('acct_code')?.validate(true)`. */
export class ControlHandle {
  /** Tell the earliest and the latest value that can be picked: what a linked control holds by then. */
  limits: { min?: () => string | undefined; max?: () => string | undefined } = {}
  /** What is wrong with the value shows. It doesn't before the user has had a chance to fill it in. */
  isChecked = false
  /** Element that takes the focus. */
  element: HTMLElement | null = null
  /** Selects only: the user has changed the select that this one depends on. */
  followRoot?: (chain: ChainTarget, isRootBlank: () => boolean) => void
  #findProblem: () => unknown = () => undefined

  constructor() {
    makeObservable(this, { limits: observableRef, isChecked: observable })
  }

  /** True when the value is right; else what is wrong shows, and with `focus` the control takes the focus. */
  validate(focus = false): boolean {
    this.tell()
    const isValid = !this.#findProblem()
    if (!isValid && focus) this.element?.focus()
    return isValid
  }

  /** Takes over the earliest or latest value that can be picked. */
  limit(end: 'min' | 'max', find: () => string | undefined): void {
    this.limits = { ...this.limits, [end]: find }
  }

  /** Takes over the control's newest check: it answers what is wrong. */
  follow(findProblem: () => unknown): void {
    this.#findProblem = findProblem
  }

  /** Takes over what a select does when the one that it depends on changes. */
  dependOn(followRoot: ControlHandle['followRoot']): void {
    this.followRoot = followRoot
  }

  /** From now on what is wrong shows. */
  readonly tell = (): void => {
    this.isChecked = true
  }

  /** The user has left the control. A question that takes the focus has only interrupted him. */
  readonly leave = (): void => {
    if (!notices.current?.buttons) afterPress(this.tell)
  }

  /** The value has become right: a new mistake shows only after a pause. */
  untell(): void {
    this.isChecked = false
  }

  readonly attach = (element: HTMLElement | null): void => {
    this.element = element
  }
}
