import { useCallbackRef } from '@mantine/hooks'
import { useEffect } from 'react'
import { layOver } from '../core/layers.ts'

/** While there is something to close, "back" closes it in place of leaving the page. */
export function useLayer(close: (() => void) | false | undefined): void {
  const closeNow = useCallbackRef(close || undefined)
  const isOpen = Boolean(close)
  useEffect(() => (isOpen ? layOver(closeNow) : undefined), [isOpen, closeNow])
}
