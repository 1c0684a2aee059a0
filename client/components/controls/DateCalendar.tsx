import { Popover } from '@mantine/core'
import { type ComponentProps, lazy, memo, type ReactNode, type Ref, Suspense, useDeferredValue } from 'react'
import styles from './DateCalendar.module.css'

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

/** Lets the calendar drop from the field that this stands in; on phones it rises from the bottom edge. */
export const DateDropdown = ({
  label,
  ref,
  children,
}: {
  label?: string
  ref: Ref<HTMLDivElement>
  children: ReactNode
}) => (
  <Popover opened position="bottom-start" offset={4} withRoles={false} transitionProps={{ duration: 0 }}>
    <Popover.Target>
      <span className={styles.anchor} />
    </Popover.Target>
    <Popover.Dropdown p={0} className={styles.dropdown}>
      {/* The focus stays in the text, so that leaving the field closes the calendar. */}
      <div ref={ref} role="dialog" aria-label={label} onMouseDown={(event) => event.preventDefault()}>
        <p className={styles.title}>{label}</p>
        {children}
      </div>
    </Popover.Dropdown>
  </Popover>
)
