import type { ChainTarget } from '../../forms/initEntryService.ts'
import type { Control } from '../controls/useControl.ts'
import type { Lookup, LookupSource } from './Lookup.ts'
import type { SelectOption } from './selectOption.ts'

export interface SelectListOptions extends LookupSource {
  /** Several options can be chosen; the value is then a list of ids. */
  multiple?: boolean
  /** Most options that can be chosen, with `multiple`. */
  limit?: number
  /** The choice can be taken back. True when absent. */
  allowClear?: boolean
  /** Translation key; "Select Data" when absent. */
  placeholder?: string
  /**
   * Page behind the add button; the record added there is chosen. With `mobile` the button shows in the device shell
   * only.
   */
  modal?: { name: string; type?: string; path: string; mobile?: boolean }
  /** The list opens above the box while the keyboard on the screen shows. */
  positionTop?: boolean
  /** Selects of the same page that depend on this one. They stay as they are where `afterSelected` is given. */
  chains?: readonly ChainTarget[]
  /** Runs after the user chose: `val` is the value, `added` the option, nothing when cleared. */
  afterSelected?: (change: { val: unknown; added?: SelectOption }) => void
}

export interface ChoiceProps {
  record: Record<string, unknown>
  field: string
  control: Control
  lookup: Lookup
  options: SelectListOptions
  choose: (value: unknown, added?: SelectOption) => void
}
