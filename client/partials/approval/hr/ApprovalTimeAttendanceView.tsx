/*
 * Presents waiting time sheets one by one, with steps to move among them and buttons to skip, deny
 * or approve. The screen holds the cards, the position and the loading state; this view keeps only
 * which card has been on show long enough. That delay blocks Deny and Approve for a moment after
 * each change of card, so a quick second press does not decide the next person's sheet.
 */
import { Button, VisuallyHidden } from '@mantine/core'
import { IconChevronLeft, IconChevronRight } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import { ControlButton } from '../../../components/controls/ControlButton.tsx'
import { ButtonBar } from '../../../components/entry/ButtonBar.tsx'
import { Hint } from '../../../components/Hint.tsx'
import { PageHeading } from '../../../components/PageHeading.tsx'
import { t } from '../../../core/translations.ts'
import type ApprovalTimeAttendanceCtrl from '../../../screens/approval/ApprovalTimeAttendanceCtrl.ts'
import type { TimeCard } from '../../../screens/approval/timeCard.ts'
import styles from './ApprovalTimeAttendanceView.module.css'
import { TimeCardView } from './TimeCardView.tsx'

interface Props {
  screen: ApprovalTimeAttendanceCtrl
}

/** The board: one waiting time sheet at a time, and what can be done with it. */
export default observer(function ApprovalTimeAttendanceView({ screen }: Props) {
  // Without a card the state decides what is shown: "failed" offers a retry, "opening" shows no
  // hint yet, and the others say that nothing is pending.
  const { card, state, isReadOnly } = screen
  const isUnread = useUnread(card)
  // Skip is not held back by isUnread, unlike the two decisions. Those use aria-disabled and not
  // disabled, which keeps the focus on the button, so their handlers must test isUnread
  // themselves.
  const skip = (
    <Button variant="default" onClick={() => void screen.skip()}>
      {t('Skip')}
    </Button>
  )
  return (
    <div className={styles.board}>
      <PageHeading title={t('TimeAttendanceApproval')}>{card && <Steps screen={screen} />}</PageHeading>
      {card && <TimeCardView key={card.time_id} screen={screen} card={card} />}
      {!card && state === 'failed' && (
        <Hint text="Loading failed." cause="failed">
          <Button onClick={() => void screen.retry()}>{t('Retry...')}</Button>
        </Hint>
      )}
      {!card && state !== 'failed' && state !== 'opening' && <Hint text="No Pending Approval" />}
      {card && !isReadOnly && (
        <ButtonBar start={skip} fills>
          <Button variant="subtle" color="red" aria-disabled={isUnread} onClick={() => isUnread || screen.deny()}>
            {t('Deny')}
          </Button>
          <Button aria-disabled={isUnread} onClick={() => isUnread || void screen.approve()}>
            {t('Approve')}
          </Button>
        </ButtonBar>
      )}
    </div>
  )
})

/** Milliseconds in which nobody has read a new card yet: whoever decides so soon means the person before. */
const glance = 700

/**
 * Tells whether the card has yet to be on show for the full glance.
 */
function useUnread(card: TimeCard | undefined) {
  const id = card?.time_id
  const [read, setRead] = useState<number>()
  // A change of card clears the running timer, so a card that is left after 300 ms never counts as
  // read.
  useEffect(() => {
    const timer = setTimeout(() => setRead(id), glance)
    return () => clearTimeout(timer)
  }, [id])
  // Comparing ids makes a new card unread in its very first render, before the effect runs; a flag
  // reset by the effect would come too late. Without a card both are undefined at the start, which
  // counts as read.
  return id !== read
}

/** Dots of the cards around the one on show. */
const mostDots = 7

const Steps = observer(function Steps({ screen }: Props) {
  // Position counts from 0 and must point at an existing card, since the name and day are read
  // from there unchecked.
  const { position, cards } = screen
  // Keeps the current card in the middle dot and stops at both ends. Of 20 cards, position 10
  // gives min(7, 13) = 7, so dots 7 to 13; position 19 gives 13, so dots 13 to 19. With 4 cards
  // the second term is negative and the 0 wins.
  const first = Math.max(0, Math.min(position - (mostDots >> 1), cards.length - mostDots))
  return (
    <nav className={styles.steps} aria-label={t('Time sheets')}>
      <span role="status">
        {position + 1} / {cards.length}
        <VisuallyHidden>{`, ${cards[position]!.emp_name}, ${cards[position]!.day}`}</VisuallyHidden>
      </span>
      <ControlButton
        beside
        icon={IconChevronLeft}
        title={t('Previous sheet')}
        disabled={position === 0}
        press={() => screen.goTo(position - 1)}
      />
      <div className={styles.dots}>
        {cards.slice(first, first + mostDots).map(({ time_id, emp_name, day }, place) => (
          <button
            key={time_id}
            type="button"
            title={`${emp_name}, ${day}`}
            aria-current={first + place === position}
            onClick={() => screen.goTo(first + place)}
          />
        ))}
      </div>
      <ControlButton
        beside
        icon={IconChevronRight}
        title={t('Next sheet')}
        disabled={position === cards.length - 1}
        press={() => screen.goTo(position + 1)}
      />
    </nav>
  )
})
