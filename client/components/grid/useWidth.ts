import { type RefCallback, useCallback, useState } from 'react'

/**
 * Inner width of an element in pixels, known before anything is painted and followed from then on. Give the element the
 * ref.
 */
export function useWidth(): [width: number, ref: RefCallback<HTMLElement>] {
  const [width, setWidth] = useState(0)
  const ref = useCallback((element: HTMLElement | null) => {
    if (!element) return undefined
    const tell = () => setWidth(element.clientWidth)
    const observer = new ResizeObserver(tell)
    observer.observe(element)
    tell()
    return () => observer.disconnect()
  }, [])
  return [width, ref]
}
