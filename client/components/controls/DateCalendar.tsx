import { Popover } from '@mantine/core'
import {
  type ComponentProps,
  lazy,
  memo,
  type ReactNode,
  type RefObject,
  Suspense,
  useDeferredValue,
  useEffect,
} from 'react'
import styles from './DateCalendar.module.css'
import { DropAnchor } from './DropAnchor.tsx'
import { riseOver } from './riseOver.ts'

/**
 * Drawing a month takes longer than a key press may, so it is drawn for another date only, and while one is typed after
 * the figure shows.
 */
const DatePanel = memo(lazy(() => import('./DatePanel.tsx')))

interface Props extends ComponentProps<typeof DatePanel> {
  isTyping: boolean
}

/** The calendar and the clock of a date field. */
export function DateCalendar({ isTyping, wall, ...panel }: Props) {
  const lateWall = useDeferredValue(wall)
  return (
    <Suspense fallback={<div className={styles.loading} />}>
      <DatePanel {...panel} wall={isTyping ? lateWall : wall} />
    </Suspense>
  )
}

interface DropdownProps {
  label?: string
  ref: RefObject<HTMLDivElement | null>
  /** The field that the calendar belongs to. */
  field: HTMLElement | null
  children: ReactNode
}

/** Lets the calendar drop from the control that this stands in; on phones it rises from the bottom edge. */
export const DateDropdown = (props: DropdownProps) => (
  <Popover
    opened
    position="bottom-start"
    offset={4}
    // In a low window there may be room beside the field only.
    middlewares={{ flip: { fallbackPlacements: ['top-start', 'right', 'left'] } }}
    withRoles={false}
    transitionProps={{ duration: 0 }}
  >
    <DropAnchor />
    <Popover.Dropdown p={0} className={styles.dropdown}>
      <Sheet {...props} />
    </Popover.Dropdown>
  </Popover>
)

function Sheet({ label, ref, field, children }: DropdownProps) {
  useEffect(() => {
    const isRisen = ref.current && getComputedStyle(ref.current.parentElement!).position === 'fixed'
    if (isRisen && field) return riseOver(field, ref.current!)
  }, [ref, field])
  return (
    // The focus stays in the text, so that leaving the field closes the calendar.
    <div ref={ref} role="dialog" aria-label={label} onMouseDown={(event) => event.preventDefault()}>
      {children}
    </div>
  )
}
