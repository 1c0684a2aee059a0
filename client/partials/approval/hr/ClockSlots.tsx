/*
 * Shows the clock times of a card as slots and reports when one is moved onto another, by dragging
 * or by two presses. Both ways end in the same drop callback; the card itself is not changed here.
 * A pointer goes down, moves and is released, and the click that follows must be told apart from a
 * real press. For that, a ref remembers whether the last press became a drag, while state holds
 * what has to be drawn.
 */
import { IconGripVertical } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { type KeyboardEvent, type PointerEvent, useRef, useState } from 'react'
import { noRecord } from '../../../../common/actions/approval/timeAttendanceBoard.ts'
import type { CheckField } from '../../../../common/rules/sheetPairs.ts'
import { t } from '../../../core/translations.ts'
import { nameSlot, plannedTimes, shownPairs, type TimeCard } from '../../../screens/approval/timeCard.ts'
import styles from './ClockSlots.module.css'

/**
 * CheckField names a time within the card, and the same name marks its slot in the page as
 * data-slot.
 */
interface Props {
  card: TimeCard
  /** One slot was dropped on another. Without it the times are only shown. */
  drop?: (source: CheckField, target: CheckField) => void
}

/** Pixels that a pointer travels before a press is a drag. */
const slack = 6

/** Slots stand two to a line. */
const steps: Readonly<Record<string, number>> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -2, ArrowDown: 2 }

/**
 * The times of a card. One is dragged onto another, by a finger at its grip, for elsewhere fingers scroll; or it is
 * pressed, and then the other.
 */
export const ClockSlots = observer(function ClockSlots({ card, drop }: Props) {
  // The slot chosen by a first press, waiting for the second.
  const [held, hold] = useState<CheckField>()
  // Where the drag stands: x and y are distances from the starting point, used to shift the ghost,
  // and over is the slot beneath the pointer.
  const [drag, setDrag] = useState<{ field: CheckField; x: number; y: number; over?: CheckField }>()
  // A ref, because it must outlast the release: the click that ends a drag comes after it and
  // still has to see isDrag.
  const press = useRef<{ x: number; y: number; isDrag: boolean }>(undefined)

  const move = (field: CheckField, { clientX, clientY, buttons }: PointerEvent) => {
    // The press is not cleared on release, so the test of buttons is what keeps mere hovering from
    // going on with the drag.
    if (!press.current || !buttons) return
    const [x, y] = [clientX - press.current.x, clientY - press.current.y]
    // Once a drag, it stays one, even if the pointer returns to its start. A move by (4, 4) is
    // about 5.7 pixels and still a press; (5, 4) is about 6.4 and a drag.
    press.current.isDrag ||= Math.hypot(x, y) > slack
    // The captured pointer sends its events to the button where it started, so the slot beneath
    // has to be looked up by position.
    const over = document.elementFromPoint(clientX, clientY)?.closest<HTMLElement>('[data-slot]')?.dataset.slot
    if (press.current.isDrag) setDrag({ field, x, y, over: over as CheckField | undefined })
  }
  // After a plain press there is no drag, and held is left alone for the click that follows. After
  // a drag, an earlier choice is dropped as well.
  const release = () => {
    if (drag?.over) drop?.(drag.field, drag.over)
    if (drag) hold(undefined)
    setDrag(undefined)
  }
  // The first press holds a slot; the second drops it and lets go. Pressing the held slot again
  // also calls drop, with source and target the same.
  const choose = (field: CheckField, isByKey: boolean) => {
    // A mouse ends its drag with a click.
    if (press.current?.isDrag && !isByKey) return
    // A press from the keyboard gets here even if the last pointer press was a drag, whose isDrag
    // is still set.
    if (held) drop?.(held, field)
    hold(held ? undefined : field)
  }
  // Moves the focus by the arrow keys, and Escape gives up the chosen slot.
  const steer = ({ key, target, currentTarget }: KeyboardEvent) => {
    const buttons = [...currentTarget.querySelectorAll('button')]
    // The buttons are in reading order, so from index 1 ArrowDown leads to 3 and ArrowRight to 2,
    // on the next line. Past either end there is no button, and the focus stays.
    if (key in steps) buttons[buttons.indexOf(target as HTMLButtonElement) + steps[key]!]?.focus()
    if (key === 'Escape') hold(undefined)
  }

  return (
    <div className={styles.slots} onKeyDown={steer}>
      {shownPairs(card).flatMap((pair) =>
        (['start', 'end'] as const).map((side, place) => {
          // Each pair yields its start and then its end, which is what puts two slots on a line
          // and what the steps of 2 rely on. The place, 0 or 1, picks the matching planned time.
          const field = pair[side]
          const time = card.times[field]
          const label = `${t(nameSlot(pair, side))} (${plannedTimes(card, pair)[place] ?? t('Unplanned')})`
          // Drawn twice during a drag: in the slot itself and in the ghost that follows the
          // pointer.
          const shown = (
            <>
              {drop && (
                <span className={styles.grip} data-grip>
                  <IconGripVertical size={16} stroke={1.6} aria-hidden />
                </span>
              )}
              {time === noRecord ? t(noRecord) : time}
            </>
          )
          return (
            <div key={field} className={styles.slot} data-slot={field} data-over={drag?.over === field || undefined}>
              <span>{label}</span>
              <button
                type="button"
                disabled={!drop}
                aria-label={`${label}: ${t(time)}`}
                aria-pressed={held === field || drag?.field === field}
                data-empty={time === noRecord || undefined}
                onPointerDown={({ clientX, clientY, pointerId, pointerType, target, currentTarget }) => {
                  // A mouse may drag from anywhere on the button, a finger or pen only from the
                  // grip. Elsewhere press becomes undefined, which also clears the mark of an
                  // earlier drag, so the tap counts as a choice.
                  const isHeld = pointerType === 'mouse' || (target as Element).closest('[data-grip]')
                  press.current = isHeld ? { x: clientX, y: clientY, isDrag: false } : undefined
                  // Capture keeps the moves and the release coming to this button after the
                  // pointer has left it.
                  if (isHeld) currentTarget.setPointerCapture(pointerId)
                }}
                onPointerMove={(event) => move(field, event)}
                onPointerUp={release}
                onPointerCancel={() => setDrag(undefined)}
                onClick={({ detail }) => choose(field, detail === 0)}
              >
                {shown}
                {drag?.field === field && (
                  <span className={styles.ghost} style={{ translate: `${drag.x}px ${drag.y}px` }}>
                    {shown}
                  </span>
                )}
              </button>
            </div>
          )
        }),
      )}
      {drop && (
        <p role="status">
          {t(
            held
              ? 'Now choose the place for this time.'
              : 'Drag a time onto another, or choose one and then the other.',
          )}
        </p>
      )}
    </div>
  )
})
