import { type ReactNode, useEffect, useRef, useState } from 'react'
import styles from './Chunk.module.css'

/** Rows drawn together. */
export const chunkSize = 10

/** How far outside the view rows are drawn already. */
const margin = '400px'

interface Props {
  /** Rows of a table, or cards. */
  as: 'tbody' | 'div'
  isFirst: boolean
  /** Height to expect before the rows have been drawn once, in pixels. */
  height: number
  children: () => ReactNode
}

/** Part of a long list: far outside the view it is an empty space of the same height, so thousands of rows stay light. */
export function Chunk({ as: Tag, isFirst, height, children }: Props) {
  const place = useRef<HTMLElement>(null)
  const [space, setSpace] = useState(isFirst ? undefined : height)
  useEffect(() => {
    const element = place.current
    if (!element) return
    const follow = (entries: IntersectionObserverEntry[]) => {
      const isKept = entries.at(-1)!.isIntersecting || element.contains(document.activeElement)
      setSpace((before) => (isKept ? undefined : (before ?? element.offsetHeight)))
    }
    const observer = new IntersectionObserver(follow, { rootMargin: margin, scrollMargin: margin } as IntersectionObserverInit)
    observer.observe(element)
    return () => observer.disconnect()
  }, [])
  const empty = Tag === 'tbody' ? <tr aria-hidden style={{ height: space }} /> : <div aria-hidden style={{ height: space }} />
  return (
    <Tag ref={place as never} className={styles.chunk}>
      {space === undefined ? children() : empty}
    </Tag>
  )
}

export const toChunks = <T,>(rows: readonly T[]): T[][] =>
  Array.from({ length: Math.ceil(rows.length / chunkSize) }, (_, index) => rows.slice(index * chunkSize, (index + 1) * chunkSize))

const keys = new WeakMap<object, number>()
let lastKey = 0

/** Key of a row for as long as it lives: what is being typed in it stays with it when rows come and go before it. */
export function keyOf(row: object): number {
  const key = keys.get(row) ?? ++lastKey
  keys.set(row, key)
  return key
}
