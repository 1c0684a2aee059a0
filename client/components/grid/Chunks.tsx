import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { isTouched } from '../isTouched.ts'
import styles from './Chunks.module.css'

/** Rows drawn together. */
const chunkSize = 10

/** How far outside the view rows are drawn already; a finger flings farther than a wheel turns. */
const margin = isTouched ? '400px' : '200px'

interface Props<T> {
  /** Rows of a table, or cards. */
  as: 'tbody' | 'div'
  rows: readonly T[]
  /** Row that is drawn wherever it stands, since the cursor is on its way there. */
  wanted?: T
  /** Stays the same while the rows are only worked on, so that the browser's search goes on; the rows when absent. */
  list?: unknown
  children: (row: T, index: number) => ReactNode
}

/**
 * A long list in parts: far outside the view each is an empty space of the same height, so thousands of rows stay
 * light.
 */
export function Chunks<T>({ as, rows, wanted, list = rows, children }: Props<T>) {
  // Rows that were never drawn count as high as the first ones.
  const [rowHeight, setRowHeight] = useState(28)
  const isSearched = usePageSearch(list)
  const count = Math.ceil(rows.length / chunkSize)
  return Array.from({ length: count }, (_, part) => {
    const start = part * chunkSize
    const own = rows.slice(start, start + chunkSize)
    return (
      <Chunk
        key={part}
        as={as}
        rowCount={own.length}
        rowHeight={rowHeight}
        isFirst={part === 0}
        isWanted={wanted !== undefined && own.includes(wanted)}
        isKept={isSearched}
        measured={part === 0 && count > 1 ? setRowHeight : undefined}
      >
        {() => own.map((row, index) => children(row, start + index))}
      </Chunk>
    )
  })
}

/** True once the browser's own search is called for: it finds drawn rows only. Another list begins anew. */
function usePageSearch(list: unknown): boolean {
  const [searched, setSearched] = useState<unknown>()
  useEffect(() => {
    const follow = ({ code, ctrlKey, metaKey }: KeyboardEvent) => {
      if (code === 'F3' || (code === 'KeyF' && (ctrlKey || metaKey))) setSearched(list)
    }
    addEventListener('keydown', follow)
    return () => removeEventListener('keydown', follow)
  }, [list])
  return searched === list
}

interface ChunkProps {
  as: 'tbody' | 'div'
  rowCount: number
  /** Pixels to expect of a row that hasn't been drawn yet. */
  rowHeight: number
  isFirst: boolean
  isWanted: boolean
  /** It is drawn also outside the view. */
  isKept: boolean
  /** Gets the height of a row once the rows are drawn. */
  measured?: (rowHeight: number) => void
  children: () => ReactNode
}

function Chunk({ as: Tag, rowCount, rowHeight, isFirst, isWanted, isKept, measured, children }: ChunkProps) {
  const place = useRef<HTMLElement>(null)
  const [isDrawn, setDrawn] = useState(isFirst)
  const [lastRowHeight, setLastRowHeight] = useState<number>()
  if (isWanted && !isDrawn) setDrawn(true)
  useLayoutEffect(() => {
    const height = measured && isDrawn && measureRow(place.current!)
    if (height) measured(height)
  }, [measured, isDrawn])
  useEffect(() => {
    const element = place.current!
    const follow = (entries: IntersectionObserverEntry[]) => {
      const isNeeded = entries.at(-1)!.isIntersecting || element.contains(document.activeElement) || isMarked(element)
      if (!isNeeded && !element.firstElementChild!.ariaHidden) setLastRowHeight(measureRow(element))
      setDrawn(isNeeded)
    }
    const observer = new IntersectionObserver(follow, {
      rootMargin: margin,
      scrollMargin: margin,
    } as IntersectionObserverInit)
    observer.observe(element)
    // Paper shows every row, and a copy has every row that is marked.
    const drawNow = () => flushSync(() => setDrawn(true))
    const drawMarked = () => isMarked(element) && drawNow()
    window.addEventListener('beforeprint', drawNow)
    window.addEventListener('copy', drawMarked)
    return () => {
      observer.disconnect()
      window.removeEventListener('beforeprint', drawNow)
      window.removeEventListener('copy', drawMarked)
    }
  }, [])
  const Space = Tag === 'tbody' ? 'tr' : 'div'
  return (
    <Tag ref={place as never} className={styles.chunk}>
      {isDrawn || isKept ? (
        children()
      ) : (
        <Space aria-hidden style={{ height: rowCount * (lastRowHeight ?? rowHeight) }} />
      )}
    </Tag>
  )
}

/** Whether what the user has marked on the page reaches into a chunk. */
const isMarked = (chunk: HTMLElement) => getSelection()?.containsNode(chunk, true) ?? false

/** Mean height of the drawn rows; nothing while they are hidden. */
const measureRow = (chunk: HTMLElement) => chunk.offsetHeight / chunk.childElementCount || undefined
