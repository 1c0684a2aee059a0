import { type ComboboxStore, useCombobox } from '@mantine/core'
import { useMemo, useState } from 'react'

interface MarkedCombobox extends ComboboxStore {
  /** Id of the marked option, for the input's `aria-activedescendant`: only so does a screen reader read it out. */
  marked: string | undefined
}

/** A list whose marked option is known, also when no arrow key has marked it. */
export function useMarkedCombobox(options: Parameters<typeof useCombobox>[0]): MarkedCombobox {
  const combobox = useCombobox(options)
  const [marked, setMarked] = useState<string | null>(null)
  const { selectOption, selectActiveOption, selectFirstOption, selectNextOption, selectPreviousOption } = combobox
  const { resetSelectedOption } = combobox
  const marking = useMemo(() => {
    const told =
      <Given extends unknown[], Answer>(select: (...given: Given) => Answer) =>
      (...given: Given) => {
        const id = select(...given)
        setMarked(typeof id === 'string' ? id : null)
        return id
      }
    return {
      selectOption: told(selectOption),
      selectActiveOption: told(selectActiveOption),
      selectFirstOption: told(selectFirstOption),
      selectNextOption: told(selectNextOption),
      selectPreviousOption: told(selectPreviousOption),
      resetSelectedOption: () => {
        resetSelectedOption()
        setMarked(null)
      },
    }
  }, [selectOption, selectActiveOption, selectFirstOption, selectNextOption, selectPreviousOption, resetSelectedOption])
  return { ...combobox, ...marking, marked: (combobox.dropdownOpened && marked) || undefined }
}
