import { useWindowEvent } from '@mantine/hooks'
import { notices } from '../core/notices.ts'
import { enterField } from './enterField.ts'
import { typesText } from './typesText.ts'

/**
 * Leads what is typed beside all fields into one: a scanner types wherever the focus happens to be, and on touch screens
 * no field takes it by itself. A space presses the button that has the focus.
 */
export function useStrayKeys(
  findField: () => HTMLElement | null | undefined,
  areStray: (event: KeyboardEvent) => boolean,
): void {
  useWindowEvent(
    'keydown',
    (event) => {
      if (!typesText(event) || event.key === ' ' || notices.current?.buttons || !areStray(event)) return
      const field = findField()
      if (event.target !== field) enterField(field)
    },
    { capture: true },
  )
}
