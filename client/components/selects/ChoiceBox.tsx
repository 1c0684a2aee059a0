import { Combobox, type ComboboxStore } from '@mantine/core'
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { DropAnchor } from '../controls/DropAnchor.tsx'
import type { Lookup } from './Lookup.ts'
import type { SelectOption } from './selectOption.ts'

interface Props {
  combobox: ComboboxStore
  lookup: Lookup
  readOnly: boolean
  /** The list opens above the box, where it has the room. */
  isAbove: boolean
  /** Gets the option that was clicked, or marked and entered. */
  pick: (option: SelectOption) => void
  children: ReactNode
}

/** Holds the box of a select list and the list that drops from it. */
export const ChoiceBox = observer(function ChoiceBox({ combobox, lookup, readOnly, isAbove, pick, children }: Props) {
  return (
    <Combobox
      store={combobox}
      position={isAbove ? 'top' : 'bottom'}
      // It stays on its side while it is narrowed. Until there are options, nobody knows how much room they need.
      preventPositionChangeWhenVisible={lookup.options.length > 0}
      readOnly={readOnly}
      onOptionSubmit={(at) => pick(lookup.options[Number(at)]!)}
    >
      <DropAnchor />
      {children}
    </Combobox>
  )
})
