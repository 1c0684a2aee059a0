import { IconChevronRight } from '@tabler/icons-react'
import { type CSSProperties, type ReactNode, useId, useLayoutEffect, useRef } from 'react'
import styles from './FoldingPanel.module.css'

interface Props {
  /** Already translated. */
  title: string
  /** Stands behind the title, such as the values chosen in a closed panel. */
  summary?: ReactNode
  isOpen: boolean
  toggle: () => void
  /** Number of places that the fields inside take; they then run down two columns. */
  fieldCount?: number
  /** Enter leads here from the last field before. */
  isNext?: boolean
  children: ReactNode
}

/** A heading that opens a part of a form. The part exists only while it is open. */
export function FoldingPanel({ title, summary, isOpen, toggle, fieldCount, isNext, children }: Props) {
  const id = useId()
  const section = useRef<HTMLElement>(null)
  // Where a panel above has closed for it, the page may stand in the middle of this one: it is shown from its start.
  useLayoutEffect(() => {
    const [heading] = section.current!.children
    const isBegun = section.current!.getBoundingClientRect().top < heading!.getBoundingClientRect().top
    if (isOpen && isBegun) section.current!.scrollIntoView()
  }, [isOpen])
  return (
    <section ref={section} className={styles.panel} data-open={isOpen || undefined}>
      <h2 className={styles.heading}>
        <button
          type="button"
          aria-expanded={isOpen}
          aria-controls={id}
          data-main={isNext || undefined}
          onClick={toggle}
        >
          <IconChevronRight size={18} stroke={1.8} aria-hidden />
          {title}
          {summary && <span className={styles.summary}>{summary}</span>}
        </button>
      </h2>
      <div
        id={id}
        className={fieldCount ? styles.fields : undefined}
        style={fieldCount ? ({ '--rows': Math.ceil(fieldCount / 2) } as CSSProperties) : undefined}
        hidden={!isOpen}
      >
        {isOpen && children}
      </div>
    </section>
  )
}
