import { Popover } from '@mantine/core'
import { type RefCallback, useCallback } from 'react'
import { frameOf } from './ControlFrame.tsx'

/**
 * Stands inside a control and a Popover or Combobox. What opens keeps clear of the whole control, so that what is wrong
 * with it can still be read.
 */
export const DropAnchor = () => (
  <Popover.Target>
    <Anchor />
  </Popover.Target>
)

function Anchor({ ref }: { ref?: RefCallback<Element> }) {
  const attach = useCallback((mark: Element | null) => ref?.(mark && frameOf(mark)), [ref])
  return <span ref={attach} hidden />
}
